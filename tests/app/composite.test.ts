/*
 * Joins clips and sounds on the canvas into one film with real ffmpeg runs and checks the result
 * by its shape, length and loudness. The first test follows a whole film from the wires to the
 * finished file, including one clip whose file is missing. The second kills the app in the middle
 * of a run and looks for processes left behind. The third needs no media files: it checks the
 * small entries inside the composite node, which lie under wires and can be dragged. The clip and
 * board tables are shared, and the second test takes a part of them.
 */
import { mkdirSync } from 'node:fs'
import { basename, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { ffmpegsOn, h265, loudness, makeClip, makeTone } from '../clips'
import { call, press, sees } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, processesOf, startApp } from './startApp'

/**
 * The lengths add up to 4 + 4 + 3 = 11 seconds, against which the finished film is checked. The
 * city clip has another shape, 4:3, and no sound.
 */
const CLIPS = {
	// This browser can't show H.265, but the clip has to appear in the film and decides its aspect ratio.
	rain: { size: '640x360', fps: 24, seconds: 4, tone: 440, more: h265('hvc1') },
	city: { size: '320x240', fps: 30, seconds: 4 },
	gate: { size: '1280x720', fps: 25, seconds: 3, tone: 880 },
}

/** The films on the canvas, without the small ones in the composite. */
const FILMS = '[data-node-id]:not([data-node-id=film]) video'
const box = { x: 0, width: 320, height: 180 }
/**
 * The node "lost" points to a file that no test creates, so the film has to be made without it.
 * The order of the wires is the order of the clips in the film.
 */
const board = {
	nodes: [
		...[...Object.keys(CLIPS), 'lost'].map((id, row) => {
			const videoUrl = `vellora-asset://asset/${id}.mp4`
			return { ...box, id, type: 'video', label: id, y: row * 220, data: { videoUrl } }
		}),
		{ ...box, id: 'film', type: 'video_composite', label: 'Film', x: 460, y: 160, height: 280 },
		{
			...box,
			id: 'voice',
			type: 'audio',
			y: 880,
			data: { audioUrl: 'vellora-asset://asset/voice.wav', prompt: 'Rain', model: 'm' },
		},
		{
			...box,
			id: 'take',
			type: 'audio',
			x: 460,
			y: 880,
			data: { audioUrl: 'vellora-asset://asset/take.wav', audioName: 'Take 2.wav' },
		},
		{ ...box, id: 'song', type: 'gen_music', y: 1100, data: { assetUrl: 'vellora-asset://asset/song.wav' } },
	],
	edges: [...Object.keys(CLIPS), 'lost', 'voice', 'take', 'song'].map((id) => ({
		id: `${id}-film`,
		sourceId: id,
		targetId: 'film',
	})),
}

test('three clips, a voice, an own recording and a song become one film of the chosen shape, once, also while people look from afar', {
	timeout: 180_000,
}, async () => {
	const userData = newUserData()
	settleUser(userData, board)
	mkdirSync(join(userData, 'assets'))
	for (const [name, clip] of Object.entries(CLIPS)) makeClip(join(userData, 'assets', `${name}.mp4`), clip)
	// The voice lasts from second 0 to 6 and the recording from 6 to 7. The song is longer than
	// the film, so it can be heard to the end.
	makeTone(join(userData, 'assets/voice.wav'), { tone: 660, seconds: 6 })
	makeTone(join(userData, 'assets/take.wav'), { tone: 990, seconds: 1 })
	makeTone(join(userData, 'assets/song.wav'), { tone: 1320, seconds: 20 })
	const { page } = await openCanvas(userData)

	// If the user has chosen no aspect ratio, the film gets that of its first clip.
	await page.waitForSelector('[data-node-id="film"] [aria-pressed="true"]::-p-text(16:9)')
	await press(page, '16:9')
	await press(page, '连成影片')
	await sees(page, '连接中…')
	// In this mode the wheel is used over the empty canvas to zoom out, and the progress text
	// disappears while the film is still being made.
	await press(page, '抓手平移模式 (Space)')
	await page.mouse.move(600, 20)
	// Zoomed out this far, the node shows nothing of its content.
	while (await page.$('::-p-text(连接中…)')) await page.mouse.wheel({ deltaY: 100 })
	await press(page, '适应视图 (Shift+1)')
	const film = await page.waitForFunction(
		(films) => {
			// No single clip is longer than 4 seconds, so a duration above 10 can only be that of
			// the finished film.
			const film = [...document.querySelectorAll<HTMLVideoElement>(films)].find(({ duration }) => duration > 10)
			if (!film?.videoWidth) return undefined
			return { ratio: film.videoWidth / film.videoHeight, seconds: film.duration, url: film.src }
		},
		{ timeout: 40_000 },
		FILMS,
	)
	// Of the five films one is missing and one can't be shown. Both nodes show a message instead.
	await vi.waitFor(async () => expect(await page.$$(FILMS)).toHaveLength(3), 10_000)
	const { url, ...shape } = (await film.jsonValue())!
	// A precision of zero digits accepts lengths within half a second of 11, because the frames
	// and sound of the clips don't end at exactly the same moment.
	expect(shape).toEqual({ ratio: 16 / 9, seconds: expect.closeTo(11, 0) })
	await sees(page, '成品中缺少 Video4')
	// During the silent clip the voice is heard first, then the recording, and then only the song.
	const path = join(userData, 'assets', basename(url))
	// The silent clip runs from second 4 to 8, so all three moments lie in it and no clip's own
	// tone disturbs the measurement. Voice and recording have to be equally loud, and the song
	// alone much quieter.
	expect([4.5, 6, 7].map((second) => Math.round(loudness(path, second, 0.9)))).toEqual([-21, -21, -33])

	await press(page, '选择模式 (V)')
	await press(page, '信息')
	for (const fact of ['0:11', '1280 × 720', '有声音']) await sees(page, fact)
})

test('also a small node shows its buttons whole; ffmpeg ends with the app, also when that is killed', async () => {
	const userData = newUserData()
	const isUsed = ({ id }: { id: string }) => id === 'rain' || id === 'film'
	// The node is made much smaller than on the shared board, so that the button has little room.
	const nodes = board.nodes.filter(isUsed).map((node) => ({ ...node, width: 200, height: 160 }))
	settleUser(userData, { nodes, edges: board.edges.slice(0, 1) })
	mkdirSync(join(userData, 'assets'))
	// Two hours of video keep ffmpeg busy long enough to be still running when the app is killed.
	makeClip(join(userData, 'assets/rain.mp4'), { size: '64x36', fps: 1, seconds: 7200 })
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	const isWhole = await page.locator('[data-node-id="film"] button::-p-text(连成影片)').map((button) => {
		const card = button.closest('[data-node-id]')!
		// The lower edge of the button has to lie above that of the card: if the card ended at
		// 160, a button ending at 165 would be cut off.
		return button.getBoundingClientRect().bottom < card.getBoundingClientRect().bottom
	})
	expect(await isWhole.wait()).toBe(true)
	await press(page, '连成影片')
	await vi.waitFor(() => expect(ffmpegsOn(userData)).toHaveLength(1), 10_000)
	// Once the app answers, it has also started what ends ffmpeg with it.
	await call(page, 'canvas.load', {})
	// This signal can't be caught, so no code of the app runs that could end ffmpeg on the way
	// out.
	app.process.kill('SIGKILL')
	await vi.waitFor(() => expect([...ffmpegsOn(userData), ...processesOf(userData)]).toEqual([]), 10_000)
})

test('sentences below wires say what they are, and change places', async () => {
	const userData = newUserData()
	// The voices lie to the upper right of the film and are shifted a little from one to the next,
	// so that their wires pass over the entries in the film node.
	const voices = ['Rain', 'Wind', 'Snow', 'Hail'].map((text, index) => {
		const data = { audioUrl: `vellora-asset://asset/${text}.wav`, spoken: { text, voice: 'narrator', speed: '1.0x' } }
		return { ...box, id: text, type: 'audio', x: 420 + index * 60, y: index * 50, height: 100, data }
	})
	const edges = voices.map(({ id }) => ({ id, sourceId: id, targetId: 'film' }))
	const film = { ...box, id: 'film', type: 'video_composite', y: 330, height: 280 }
	settleUser(userData, { nodes: [film, ...voices], edges })
	const { page } = await openCanvas(userData)
	await page.waitForSelector('[data-entry-id]')
	// Returns the name and the centre of each entry, and whether the topmost element at that point
	// is the clickable area of a wire. The positions are taken anew on each call, because entries
	// move.
	const chips = () =>
		page.$$eval('[data-entry-id] button', (buttons) =>
			buttons.map((button) => {
				const { x, y, width, height } = button.getBoundingClientRect()
				const at = [x + width / 2, y + height / 2] as const
				return { name: button.ariaLabel, at, isCovered: document.elementFromPoint(...at)?.matches('.edge-hit') }
			}),
		)
	const [, wind, snow, hail] = await chips()
	expect([wind, snow, hail]).toMatchObject([{ isCovered: true }, { isCovered: true }, { isCovered: true }])
	// Pointing at an entry has to show its name although a wire lies on top. The loop ends with
	// the pointer on Snow, which is where the drag below begins.
	for (const { name, at } of [wind!, snow!]) {
		await page.mouse.move(...at, { steps: 10 })
		await page.waitForSelector(`[role=tooltip]::-p-text(${name})`)
	}
	await page.mouse.down()
	await page.mouse.move(...hail!.at, { steps: 10 })
	await page.mouse.up()
	// Snow was dropped on Hail, the last entry, so Hail moves up to third place and Snow becomes
	// the fourth.
	expect((await chips()).map(({ name }) => name)).toEqual(['Rain', 'Wind', 'Hail', 'Snow'])
})
