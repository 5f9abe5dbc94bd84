/*
 * Tests how jobs are lined up and translated for three web sites, with one signed-in account each.
 * Jobs are queued by calls or by a button on a node, and the local site records the tool, text,
 * options and files that arrive. A slow `takesMs` keeps one order running while others are added.
 * The final comparisons with the site's record also fix the number of orders, so a repeated or
 * cancelled one that slipped through would fail them.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call, press } from './pageSteps'
import { PICTURE } from './vendors/pictures'
import { newestJob, startSignedIn } from './webAccount'

const png = `data:image/png;base64,${Buffer.from(PICTURE.png).toString('base64')}`

test('Yuanbao makes one picture after another; who cancels what waits pays for nothing', async () => {
	const { page, site, order } = await startSignedIn('yuanbao', ['mei'])
	const picture = { type: 'image_gen', model: 'hy-image-3.5-preview', ratio: '4:3', chosenRatio: '4:3' }
	// The first picture runs long enough for the other two to be queued and cancelled behind it.
	site.takesMs = 15_000
	const first = await order({ ...picture, prompt: 'A cat', refAssetUrls: [png, png] })
	await expect.poll(() => site.orders, { timeout: 30_000 }).toHaveLength(1)
	const others = [await order({ ...picture, prompt: 'A dog' }), await order({ ...picture, prompt: 'A cow' })]
	const jobOf = ({ jobId }: { jobId: string }) => call<JobRecord>(page, 'jobs.get', jobId)
	// This gives the app time to start the waiting jobs by mistake. Without it, they could be
	// queued merely because nothing had happened yet.
	await sleep(2_000)
	expect((await Promise.all(others.map(jobOf))).map(({ status }) => status)).toEqual(['queued', 'queued'])
	for (const { jobId } of others) await call(page, 'jobs.cancel', jobId)
	// The page shows the user's own pictures in the same place as the result.
	await expect.poll(() => jobOf(first), { timeout: 30_000 }).toMatchObject({ status: 'completed' })
	site.takesMs = 1_000
	// The user hasn't chosen this aspect ratio. It is that of the reference.
	await order({ ...picture, prompt: 'A hen', ratio: '16:9', chosenRatio: undefined, refAssetUrls: [png] })
	await newestJob(page, { status: 'completed' })
	// Two entries for four jobs: the dog and the cow were cancelled before the site saw them.
	expect(site.orders).toMatchObject([
		{ text: '生成图片：A cat', format: '4:3', files: [{ name: 'reference.png' }, { name: 'reference.png' }] },
		{ text: '生成图片：A hen', format: '16:9' },
	])
}, 120_000)

test('Qwen makes several pictures at once, and films of its own lengths, one at a time', async () => {
	const { page, site, order } = await startSignedIn('qwen', ['mei'])
	// The count ends up as the last part of the format, "1K · 9:16 · 2". The site reads that digit
	// and answers with two pictures.
	await order({ type: 'image_gen', prompt: 'A cat', model: 'z-image', ratio: '9:16', count: 2, refAssetUrls: [png] })
	await newestJob(page, { status: 'completed', result: { assetUrls: expect.objectContaining({ length: 2 }) } })

	const film = { type: 'video_gen', model: 'wan-3.0', ratio: '9:16' }
	const frame = { mode: 'i2v', imageAssetUrl: png, durationSec: 12, size: '720x1280', audio: false }
	const jobs = [await order({ ...film, ...frame, prompt: 'It rains' })]
	// The picture and the first film make two orders. The second film is added only now, while the
	// first may still be running.
	await expect.poll(() => site.orders, { timeout: 30_000 }).toHaveLength(2)
	jobs.push(await order({ ...film, prompt: 'It snows', durationSec: 5 }))
	const filesOf = async ({ jobId }: { jobId: string }) =>
		(await call<JobRecord>(page, 'jobs.get', jobId)).result?.fileIds
	for (const job of jobs) await expect.poll(() => filesOf(job), { timeout: 80_000 }).toHaveLength(1)
	// The site counts each order that starts while another is running, so 0 proves that the films
	// went one at a time.
	expect(site.disturbed).toBe(0)
	// The wanted lengths become those that the site gets: 12 seconds turn into 15s and 5 into 10s.
	// Without a size or a choice of sound, the second film is ordered with 480P and with sound on.
	expect(site.orders).toMatchObject([
		{ text: 'A cat', format: '1K · 9:16 · 2' },
		{ text: 'It rains', format: '720P · 9:16 · 关 · 15s', files: [{ name: '首帧 reference-1.png' }] },
		{ text: 'It snows', format: '480P · 9:16 · 开 · 10s', files: [] },
	])
}, 180_000)

test('Doubao makes songs when its free pictures are used up; one that it takes for a wish to talk is ordered again by the next press', async () => {
	const song = {
		id: 's',
		type: 'gen_music',
		label: 'Song',
		x: 0,
		y: 0,
		width: 240,
		height: 130,
		data: { prompt: 'Rain' },
	}
	const { page, site, order } = await startSignedIn('doubao', ['mei'], [song])
	// This stops only pictures. The site still makes songs for the same account, and the rest of
	// the test relies on that.
	site.exhausted.add('mei')
	await order({ type: 'image_gen', prompt: 'A cat', model: 'seedream-4.5' })
	await newestJob(page, { status: 'failed', error: expect.stringMatching(/free image generations are used up/) })

	// The site answers just the next song with a text, so the first press fails and the second can
	// succeed.
	Object.assign(site, { chats: 1, takesMs: 500 })
	await page.locator('[data-node-id="s"]').click()
	await press(page, '生成音乐')
	await newestJob(page, { status: 'failed', error: expect.stringMatching(/does not seem to make anything/) })
	await press(page, '生成音乐')
	await newestJob(page, { status: 'completed', attempts: 1 })
	// There is one music order per press. The app must not repeat the misunderstood one on its
	// own.
	expect(site.orders.map(({ tool }) => tool)).toEqual(['image', 'music', 'music'])
}, 180_000)
