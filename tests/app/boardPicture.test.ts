/*
 * Draws a board of notes, pictures and a film into one PNG inside a real page, and reads single
 * pixels back to see what was drawn. The module is bundled into a script that leaves a global
 * `picture` in the page, so that script has to run before the code that draws.
 */
import { join } from 'node:path'
import sharp from 'sharp'
import { build, type Rolldown } from 'vite'
import { expect, onTestFinished, test } from 'vitest'
import type * as Picture from '../../renderer/canvas/export/boardPicture'
import { makeClip } from '../clips'
import { startBucket } from './buckets/startBucket'
import { call } from './pageSteps'
import { startApp } from './startApp'

/**
 * Gives the global its type for the code inside `page.evaluate`. In the test process itself it has
 * no value.
 */
declare const picture: typeof Picture

/** Bundles the module into one script, so that the test can run it in a page that doesn't load it by itself. */
async function pictureScript(): Promise<string> {
	const entry = join(import.meta.dirname, '../../renderer/canvas/export/boardPicture.ts')
	const lib = { entry, formats: ['iife' as const], name: 'picture' }
	// `write: false` returns the bundle in memory, and the project's own Vite settings stay out of
	// it.
	const built = await build({ configFile: false, logLevel: 'silent', build: { write: false, lib } })
	return (built as Rolldown.RolldownOutput[])[0]!.output[0].code
}

test('a board becomes a real picture with all that it shows, and one too large for any surface a smaller one', async () => {
	const app = await startApp()
	const page = await app.page()
	const photo = join(app.userData, 'photo.png')
	await sharp({ create: { width: 2000, height: 1000, channels: 3, background: '#00ff00' } }).toFile(photo)
	const film = makeClip(join(app.userData, 'film.mp4'), { size: '64x32', fps: 1, seconds: 1, colour: 'blue' })
	const store = async (filePath: string, mimeType: string) =>
		(await call<{ assetUrl: string }>(page, 'assets.ingestPath', { filePath, mimeType })).assetUrl
	// Pages may show the files of buckets, but not read them.
	const bucket = await startBucket('oss')
	onTestFinished(bucket.close)
	const red = sharp({ create: { width: 200, height: 100, channels: 3, background: '#ff0000' } })
	bucket.objects.set('red.png', { bytes: await red.png().toBuffer(), type: 'image/png' })
	await call(page, 'storage.upsertConfig', bucket.config)
	const shown = [
		{ type: 'image', data: { imageUrl: await store(photo, 'image/png') } },
		{ type: 'video', data: { videoUrl: await store(film, 'video/mp4') } },
		{ type: 'image', data: { imageUrl: 'vellora-asset://asset/gone.png' } },
		{ type: 'image', data: { imageUrl: `${bucket.config.endpoint}/red.png` } },
	]
	await page.evaluate(await pictureScript())
	const outcome = await page.evaluate(async (shown) => {
		// The label holds markup, a quote and a NUL character, which XML forbids. Unescaped, they
		// would break the SVG. The colour of the second note tries the same inside an attribute.
		const node = (id: string, x: number, color: string) => ({
			...{ id, type: 'note', label: '<b>&"\u0000', description: 'It’s', layerId: '', data: {} },
			...{ x, y: 0, width: 200, height: 100, color },
		})
		const nodes = [
			...[node('a', 0, '#ff0000'), node('b', 300, '"/><script>')],
			...shown.map((one, index) => ({ ...node(`shown${index}`, index * 210, ''), y: 200, ...one })),
		]
		const pictureOf = async (...board: Parameters<typeof picture.boardSvgToPng>) => {
			const image = new Image()
			image.src = (await picture.boardSvgToPng(...board)) ?? ''
			await image.decode()
			return image
		}
		const image = await pictureOf(nodes, [], [], 2)
		const surface = document.createElement('canvas')
		Object.assign(surface, { width: image.width, height: image.height })
		const context = surface.getContext('2d')!
		context.drawImage(image, 0, 0)
		// The picture has two pixels for each unit of the board, so 1010 by 600 units become 2020
		// by 1200. The fourth value, the opacity, is dropped.
		const colorAt = (x: number, y: number) => [...context.getImageData(x * 2, y * 2, 1, 1).data].slice(0, 3)
		// This note makes the board about 200,000 units wide. Shrunk to 32,767 pixels, its height
		// of 600 becomes about 98.
		const wide = await pictureOf([...nodes, node('far', 200_000, '')], [], [])
		return {
			size: [image.width, image.height],
			colors: { background: colorAt(5, 5), border: colorAt(60, 110), inside: colorAt(250, 150) },
			// The colours are rounded, because thumbnails change them a little.
			shown: shown.map((_, index) => colorAt(160 + index * 210, 310).map((part) => Math.round(part / 15) * 15)),
			wide: [wide.width, wide.height],
			empty: await picture.boardSvgToPng([], [], []),
		}
	}, shown)
	// The third node has no file behind it and shows the plain inside of a node: 30, 41, 59 is
	// rounded to 30, 45, 60.
	expect(outcome).toEqual({
		size: [2020, 1200],
		colors: { background: [15, 23, 42], border: [255, 0, 0], inside: [30, 41, 59] },
		shown: [
			[0, 255, 0],
			[0, 0, 255],
			[30, 45, 60],
			[255, 0, 0],
		],
		wide: [32_767, 98],
		empty: undefined,
	})
})
