/*
 * Joins the films of a storyboard with two sounds, then changes the storyboard and joins again.
 * Script, clips, tones and board are written before the app starts; the frames that tie clips to
 * shots are set through the running app. Between the two joins, one shot gets a new take, a scene
 * is cut and the song is replaced. The second join has to pick up all three changes, and the post
 * node, which was made from the first result, has to switch to the new film.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { loudness, makeClip, makeTone } from '../clips'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxVideo } from './vendors/minimaxVideo'
import { startVendor } from './vendors/startVendor'

/**
 * Three scenes with two shots each make six shots. Five of them get a clip below, and the second
 * shot of the last scene stays without one.
 */
const scenes = ['EXT. SEA', 'INT. TRAM', 'EXT. ROOF'].map((heading, index) => ({
	...{ index, heading, summary: '', location: '', characters: [], timeOfDay: 'DAY', beats: [] },
	text: `${heading}\nRain.`,
	shots: [1, 2].map((number) => ({
		...{ desc: `Rain ${number}`, number, durationSec: 4, shotType: 'ws', movement: 'pan', lens: null },
		...{ characters: [], dialogue: [], narration: [], props: [] },
	})),
}))
/**
 * Script node and stored script are built from the same texts, so they agree at the start. Passing
 * fewer scenes gives the screenplay after a cut.
 */
const screenplay = (kept = scenes) => kept.map(({ text }) => text).join('\n\n')
const script = { id: 's', createdAt: 1, updatedAt: 1, rawText: screenplay(), result: { title: '', scenes } }

const urlOf = (name: string) => `vellora-asset://asset/${name}`
const node = (id: string, type: string, x: number, y: number, data = {}) => ({
	...{ id, type, label: id, x, y, width: 320, height: 180, data, layerId: 'main' },
})
/**
 * The take is the clip of S03-001, which the storyboard also brings in. Its edge comes first, yet
 * the joined list has the clip once, at its place in the story.
 */
const board = {
	nodes: [
		node('voice', 'audio', 0, 0, { audioUrl: urlOf('voice.wav') }),
		node('song', 'audio', 0, 220, { audioUrl: urlOf('song.wav') }),
		node('take', 'video', 0, 440, { videoUrl: urlOf('S03-001.mp4') }),
		{ ...node('film', 'video_composite', 360, 0, { ratio: '16:9' }), height: 280 },
		// This node is out of view.
		{ ...node('script', 'script', 0, 860, { rawText: screenplay(), scriptId: 's' }), width: 700, height: 400 },
	],
	edges: ['take', 'song', 'script', 'voice'].map((id) => ({ id: `${id}-film`, sourceId: id, targetId: 'film' })),
	layers: [{ id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }],
}

/** The newest film that was joined, and the files that it was joined from. */
async function lastJoin(page: Page) {
	const filter = { type: 'grid_merge', status: 'completed' }
	// The first row is taken as the newest job. If no join has completed yet, the access to job
	// below throws, so callers first wait for a film.
	const [job] = (await call<{ rows: JobRecord[] }>(page, 'jobs.list', filter)).rows
	const { assetUrls = [], soundUrls = [] } = job!.input as Record<string, string[]>
	return { films: assetUrls, sounds: soundUrls, url: String(job!.result!.assetUrl) }
}

test('one press makes the film of a storyboard with its sounds, also anew, and the post behind it has the new one', {
	timeout: 120_000,
}, async () => {
	const userData = newUserData()
	settleUser(userData, board)
	const assets = join(userData, 'assets')
	mkdirSync(assets)
	writeFileSync(join(userData, 'scripts.json'), JSON.stringify([script]))
	const filmed = ['S01-001', 'S01-002', 'S02-001', 'S02-002', 'S03-001']
	const films = filmed.map((name) => urlOf(`${name}.mp4`))
	// Five clips of one second make a picture of about five seconds, much shorter than the song of
	// 20.
	for (const name of filmed) makeClip(join(assets, `${name}.mp4`), { size: '320x180', fps: 30, seconds: 1 })
	makeTone(join(assets, 'voice.wav'), { tone: 660, seconds: 2 })
	makeTone(join(assets, 'song.wav'), { tone: 1320, seconds: 20 })
	makeTone(join(userData, 'other.wav'), { tone: 990, seconds: 20 })
	const { page } = await openCanvas(userData)
	// The keys have the form "EP01-S01-001:-1", where -1 stands for the film of the shot.
	const entries = filmed.map((name, index) => ({ key: `EP01-${name}:-1`, value: films[index] }))
	await call(page, 'project.setStoryboardFrames', { projectId: 'default', entries })
	await page.reload()

	await sees(page, '还没有视频的镜头：1')
	await press(page, '连成影片')
	// The two nodes that may show a video already are excluded, so a match is the node of the
	// joined film.
	const film = '[data-node-id]:not([data-node-id=film], [data-node-id=take]) video'
	await page.waitForSelector(film)
	const first = await lastJoin(page)
	expect(first.films).toEqual(films)
	// The voice ends after two seconds. The song ends together with the picture.
	const path = join(assets, basename(first.url))
	// Voice and song sound together at 0.5 seconds, and the song is alone at 3. Two equally loud
	// tones of different pitch have twice the power of one, which is 3 dB: -18 against -21.
	expect([0.5, 3].map((second) => Math.round(loudness(path, second, 1)))).toEqual([-18, -21])
	// A locator waits until the view rests.
	await page.locator(film).click()
	await page.keyboard.press('n')
	await press(page, '发布', 'menuitem')
	// Until the post node exists, reading its id throws, and that makes waitFor try again.
	const post = await vi.waitFor(async () => {
		const { nodes } = await call<{ nodes: { id: string; type: string }[] }>(page, 'canvas.load', {})
		return nodes.find(({ type }) => type === 'publish')!.id
	}, 10_000)
	// Nodes can be out of view, as the script is at first, so the view is moved to a node before
	// it is used.
	const show = (nodeId: string) => call(page, 'canvas.focusNode', { nodeId })
	await page.waitForSelector(`[data-node-id="${post}"] video[src="${first.url}"]`)

	// The vendor delivers a real clip, because the new take is joined with the others later.
	const vendor = await startVendor(minimaxVideo({ apiKey: 'key', video: readFileSync(join(assets, 'S01-001.mp4')) }))
	onTestFinished(vendor.close)
	await call(page, 'providers.upsert', { id: 'films', type: 'minimax', apiKey: 'key', apiHost: `${vendor.url}/v1` })
	const order = { type: 'video_gen', providerId: 'films', model: 'MiniMax-Hailuo-02', prompt: 'Rain' }
	// The shot id ties the result to a frame: the finished film replaces films[1] under
	// "EP01-S01-002:-1".
	await call(page, 'jobs.enqueue', { ...order, shotId: 'EP01-S01-002', projectId: 'default' })
	const newTake = await vi.waitFor(async () => {
		const frames = await call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId: 'default' })
		expect(frames['EP01-S01-002:-1']).not.toBe(films[1])
		return frames['EP01-S01-002:-1']
	}, 60_000)

	await show('script')
	// The tram scene is left out. That removes a scene with two shots, hence the two scenes and
	// four shots below.
	await page.locator('textarea[aria-label="剧本"]').fill(screenplay([scenes[0]!, scenes[2]!]))
	await press(page, '移除 1 场')
	await sees(page, '2 场 / 4 镜')
	await show('song')
	const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '重新上传')])
	await chooser.accept([join(userData, 'other.wav')])
	// The new name on the node shows that the upload is done. Joining earlier could still take the
	// old song.
	await page.waitForSelector('[data-node-id="song"]::-p-text(other)')

	await show('film')
	await press(page, '连成影片')
	// Until the new join has completed, lastJoin still returns the first one, so the addresses are
	// compared.
	await vi.waitFor(async () => expect((await lastJoin(page)).url).not.toBe(first.url), 30_000)
	const second = await lastJoin(page)
	// films[2] and films[3] went with the cut scene, and the second shot has its new take. The
	// last shot still has no film and adds nothing.
	expect(second.films).toEqual([films[0], newTake, films[4]])
	expect(second.sounds).not.toEqual(first.sounds)
	await show(post)
	await page.waitForSelector(`[data-node-id="${post}"] video[src="${second.url}"]`)
})
