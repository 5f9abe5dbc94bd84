import { join } from 'node:path'
import { build, type Rolldown } from 'vite'
import { expect, test } from 'vitest'
import type * as Picture from '../../renderer/canvas/export/boardPicture'
import { startApp } from './startApp'

declare const picture: typeof Picture

/** The module as one script: the page's policy holds for what it does, and the page need not offer it. */
async function pictureScript(): Promise<string> {
	const entry = join(import.meta.dirname, '../../renderer/canvas/export/boardPicture.ts')
	const lib = { entry, formats: ['iife' as const], name: 'picture' }
	const built = await build({ configFile: false, logLevel: 'silent', build: { write: false, lib } })
	return (built as Rolldown.RolldownOutput[])[0]!.output[0].code
}

test('a board becomes a real picture inside the app, and one too large for any surface a smaller one', async () => {
	const page = await (await startApp()).page()
	await page.evaluate(await pictureScript())
	const outcome = await page.evaluate(async () => {
		const node = (id: string, x: number, color: string) => ({
			...{ id, type: 'note', label: '<b>&"\u0000', description: 'It’s', layerId: '', data: {} },
			...{ x, y: 0, width: 200, height: 100, color },
		})
		const nodes = [node('a', 0, '#ff0000'), node('b', 300, '"/><script>')]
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
		const colorAt = (x: number, y: number) => [...context.getImageData(x * 2, y * 2, 1, 1).data].slice(0, 3)
		const wide = await pictureOf([...nodes, node('far', 200_000, '')], [], [])
		return {
			size: [image.width, image.height],
			colors: { background: colorAt(5, 5), border: colorAt(60, 110), inside: colorAt(250, 150) },
			wide: [wide.width, wide.height],
			empty: await picture.boardSvgToPng([], [], []),
		}
	})
	expect(outcome).toEqual({
		size: [1600, 1200],
		colors: { background: [15, 23, 42], border: [255, 0, 0], inside: [30, 41, 59] },
		wide: [32_767, 98],
		empty: undefined,
	})
})
