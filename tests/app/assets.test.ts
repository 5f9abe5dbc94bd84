/*
 * Makes a film and a picture with ffmpeg, takes them in as assets, and loads their addresses in
 * the page as ordinary media elements.
 */
import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { ImportedAsset } from '#shared'
import { call } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'

test('files become assets that pages show: films seek, pictures come at the asked width', async () => {
	const userData = newUserData()
	settleUser(userData)
	const make = (name: string, ...options: string[]) => {
		const path = join(userData, name)
		// The options stand before the path, so ffmpeg applies them to the output: `-t 20` ends
		// the endless test source after 20 seconds.
		execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'testsrc=size=640x360:rate=10', ...options, path])
		return path
	}
	const film = make('film.mp4', '-t', '20', '-pix_fmt', 'yuv420p')
	const picture = make('picture.png', '-frames:v', '1')

	const page = await (await startApp({ userData, env: SETTLED_ENV })).page()
	const addressOf = async (filePath: string, mimeType: string) =>
		(await call<ImportedAsset>(page, 'assets.ingestPath', { filePath, mimeType })).assetUrl
	const seen = await page.evaluate(
		async (filmUrl, pictureUrl) => {
			// A time that is set before the film has loaded becomes its start position, and the
			// browser seeks there once it knows the length.
			const video = Object.assign(document.createElement('video'), { src: filmUrl, muted: true, currentTime: 15 })
			await new Promise((resolve) => video.addEventListener('seeked', resolve))
			// The file is 640 wide, so a natural width of 320 shows that the query was obeyed.
			const image = Object.assign(new Image(), { src: `${pictureUrl}?w=320` })
			await image.decode()
			return { duration: video.duration, at: video.currentTime, width: image.naturalWidth }
		},
		await addressOf(film, 'video/mp4'),
		await addressOf(picture, 'image/png'),
	)
	expect(seen).toEqual({ duration: 20, at: 15, width: 320 })
})
