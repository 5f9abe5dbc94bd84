/*
 * Drives the running app through its windows and checks what plugins change there, in the user
 * data and at a vendor that the test itself serves. A test prepares a fresh user data folder
 * before it calls startApp, because the app reads its board and plugins from there. After that it
 * either calls the app from a page or presses what a person would press. The vendor filmHouse
 * keeps no state, so the tests learn what was ordered from the requests that startVendor records.
 */
import { cpSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board, JobRecord } from '../../packages/shared'
import { zipOf } from '../zipOf'
import { answerDialogs } from './answerDialogs'
import { startBucket } from './buckets/startBucket'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { storeJob } from './storeJob'
import { PICTURE } from './vendors/pictures'
import { SOUND } from './vendors/sound'
import { startVendor, type VendorApi } from './vendors/startVendor'

const pluginFolder = (name: string) => join(import.meta.dirname, 'plugins', name)

/**
 * The attribute has to match in full, so waiting for "Hello" doesn't succeed on "Hello again" and
 * each version of the greeter can be told from the last.
 */
const greeted = (page: Page, greeting: string) => page.waitForSelector(`[data-greeting="${greeting}"]`)

test('a plugin from a folder runs in every window, and so does its update from a link', async () => {
	const userData = newUserData()
	settleUser(userData)
	const dialogs = answerDialogs()
	const app = await startApp({ userData, env: { ...SETTLED_ENV, PATH: dialogs.path } })
	const page = await app.page()
	await call(page, 'windows.open', 'settings')
	const windows = [page, await app.page('settings')]
	// The test rewrites words.js below, so it works on a copy and leaves the plugin's own folder
	// as it is.
	const greeter = join(newUserData(), 'greeter')
	cpSync(pluginFolder('greeter'), greeter, { recursive: true })
	dialogs.choose(greeter)
	await call(page, 'plugins.installFromLocal')
	await Promise.all(windows.map((window) => greeted(window, 'Hello')))

	// Only the words change and the manifest stays, which is why the question below names v1.0.0
	// on both sides.
	writeFileSync(join(greeter, 'words.js'), "export const greeting = 'Hello again'")
	dialogs.agree(false)
	expect(await call(page, 'plugins.installFromLocal')).toEqual({ canceled: true })
	expect(dialogs.asked()).toContain('用所选文件夹中的 Greeter v1.0.0 替换已安装的 Greeter v1.0.0？')
	dialogs.agree(true)
	await call(page, 'plugins.installFromLocal')
	// The greeter saves its last words 300 ms after it starts to unload. Reading "Hello" right
	// after the install shows that the install waits for the old version to finish saving.
	expect(await call(page, 'plugins.dataGet', 'greeter')).toEqual({ lastWords: 'Hello' })
	await Promise.all(windows.map((window) => greeted(window, 'Hello again')))

	// The archive reuses the folder's manifest with 1.0.0 turned into 1.1.0, so the app sees the
	// same plugin in a higher version.
	const update = zipOf({
		'manifest.json': readFileSync(join(greeter, 'manifest.json'), 'utf8').replace('1.0.0', '1.1.0'),
		'main.js': readFileSync(join(greeter, 'main.js')),
		'words.js': "export const greeting = 'Good morning'",
	})
	const { url } = await startVendor(() => ({ body: update }))
	await call(page, 'plugins.installFromUrl', { url, allowUpgrade: true })
	expect(dialogs.asked()).toContain('它会替换已安装的「Greeter」v1.0.0，并接管其数据和密钥。')
	// The plugin's old version may save data while it ends. The new version starts after that.
	expect(await call(page, 'plugins.dataGet', 'greeter')).toEqual({ lastWords: 'Hello again' })
	await Promise.all(windows.map((window) => greeted(window, 'Good morning')))
	await call(page, 'plugins.uninstall', 'greeter')
	// On its way out the greeter saves its data once more, after a delay. The folder has to be
	// removed after that save, or the late write would bring it back.
	expect(readdirSync(join(userData, 'plugin-data'))).not.toContain('greeter')
	expect(await page.$('[data-greeting]')).toBeNull()
})

/**
 * Answers 401 without the right key, takes orders at /films, and reports the film as done at the
 * first poll. Every order gets the same name, "dawn", so only the recorded requests tell two
 * orders apart. A path it doesn't know gives undefined.
 */
const filmHouse: VendorApi = ({ method, path, headers, body }) => {
	if (headers.authorization !== 'Bearer deep secret') return { status: 401, body: { error: 'no key' } }
	if (method === 'POST' && path === '/films') {
		const { prompt, refMedia, audio } = JSON.parse(body)
		// An order needs a prompt, or both a picture and a voice. { prompt: 'It pours' } passes
		// and so does { refMedia, audio }, but refMedia alone gets 400.
		return prompt || (refMedia && audio) ? { body: { film: 'dawn' } } : { status: 400, body: { error: 'no order' } }
	}
	if (path === '/films/dawn') return { body: { isDone: true } }
	return path === '/films/dawn.mp4' ? { body: Buffer.from('a film') } : undefined
}

test("films from a plugin's vendor are ordered once, though the app is killed while one is made and one waits", {
	timeout: 180_000,
}, async () => {
	const vendor = await startVendor(filmHouse)
	const userData = newUserData()
	const node = { id: 'film', type: 'video', label: 'Rain', x: 0, y: 0, width: 320, height: 180, layerId: 'layer-main' }
	settleUser(userData, { nodes: [node, { ...node, id: 'later', y: 400 }], edges: [], layers: [] })
	// The plugin is put into the user data and listed as enabled before the start, so it runs at
	// once and no install dialog has to be answered.
	cpSync(pluginFolder('filmhouse'), join(userData, 'plugins/filmhouse'), { recursive: true })
	writeFileSync(join(userData, 'enabled-plugins.json'), '["filmhouse"]')
	const first = await startApp({ userData, env: SETTLED_ENV })
	const page = await first.page()
	await call(page, 'windows.open', 'settings')
	const settings = await first.page('settings')
	await press(settings, 'Film House', 'tab')
	const write = (label: string, text: string) => settings.locator(`[aria-label="${label}"]`).fill(text)
	await write('Address', vendor.url)
	await write('Ticket', 'deep secret')
	// The secret is stored when its field disappears.
	await press(settings, '路由配置', 'tab')
	// The task is the one that the plugin's vendor.js names for its job, so films ordered by
	// prompt go to this vendor.
	await call(page, 'routes.set', { task: 'text-to-video', providerId: 'filmhouse', modelId: 'filmhouse' })

	await page.locator(OPEN_CANVAS).wait()
	await page.locator('[data-node-id="film"]').click()
	await page.locator('.prompt-bar textarea').fill('Rain on glass')
	await page.keyboard.press('Enter')
	const jobs = async () => (await call<{ rows: JobRecord[] }>(page, 'jobs.list', {})).rows
	// The vendor's name for the film has to be in the stored job before the kill. With it the
	// restarted app can ask for the film that exists instead of ordering another.
	await vi.waitFor(async () => expect(await jobs()).toMatchObject([{ vendorTaskId: 'dawn' }]), 15_000)
	// SIGKILL leaves the app no chance to save anything. The test waits for the exit before it
	// writes to the same folder, so the two don't write at the same time.
	first.process.kill('SIGKILL')
	await first.exit
	// The picture for the film was finished right before the app ended.
	mkdirSync(join(userData, 'assets'))
	writeFileSync(join(userData, 'assets/cat.png'), PICTURE.png)
	const result = { assetUrls: ['vellora-asset://asset/cat.png'] }
	await storeJob(userData, { id: 'cat', type: 'image_gen', status: 'completed', result })
	// This order still waits for job "cat", whose picture is to fill imageAssetUrl. That job is
	// stored as completed, so after the restart nothing will announce its end and the app has to
	// notice it by itself.
	const chain = { jobId: 'later', nodeId: 'later', jobType: 'video_gen', targetLabel: 'Rain', createdAt: 1 }
	const slots = [{ waitJobId: 'cat', fill: 'imageAssetUrl' }]
	const waiting = { ...chain, slots, input: { prompt: 'It pours', mode: 'i2v' } }
	writeFileSync(join(userData, 'agent-chains.json'), JSON.stringify([waiting]))

	const again = await startApp({ userData, env: SETTLED_ENV })
	const pageAgain = await again.page()
	const boardNow = async () => await call<Board>(pageAgain, 'canvas.load', {})
	const data = { status: 'completed', videoUrl: expect.stringContaining('vellora-asset://') }
	await vi.waitFor(async () => expect((await boardNow()).nodes[0]).toMatchObject({ data }), 40_000)
	const later = () => call<JobRecord>(pageAgain, 'jobs.get', 'later')
	await vi.waitFor(async () => expect(await later()).toMatchObject({ status: 'completed' }), 40_000)
	// One order comes from before the kill and one from after it. If the restarted app ordered the
	// first film again, the list would hold a third prompt.
	const orders = vendor.requests.filter(({ method }) => method === 'POST')
	expect(orders.map(({ body }) => JSON.parse(body).prompt)).toEqual(['Rain on glass', 'It pours'])
})

test("the lip sync of a plugin's vendor becomes a film beside the 3-D node where it was ordered, of a voice on the canvas", async () => {
	const vendor = await startVendor(filmHouse)
	const bucket = await startBucket('oss')
	onTestFinished(bucket.close)
	const userData = newUserData()
	const node = { id: 'm', type: 'model3d', label: 'Head', x: 0, y: 0, width: 320, height: 240, layerId: 'layer-main' }
	// This address has the app's own scheme, which a vendor can't fetch. The bucket gives the app
	// a place from which the sound can be read over HTTP.
	const audioUrl = 'vellora-asset://asset/hello.mp3'
	const voice = { ...node, id: 'v', type: 'audio', name: 'Hello', y: 400, height: 130, data: { audioUrl } }
	settleUser(userData, { nodes: [node, voice], edges: [], layers: [] })
	mkdirSync(join(userData, 'assets'))
	writeFileSync(join(userData, 'assets/hello.mp3'), SOUND)
	cpSync(pluginFolder('filmhouse'), join(userData, 'plugins/filmhouse'), { recursive: true })
	// The plugin's folder is there but isn't listed as enabled, so the app starts without a vendor
	// for lip sync.
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.locator(OPEN_CANVAS).wait()
	await page.locator('[data-node-id="m"]').click()
	await press(page, 'GLB')
	// Waiting for this text makes sure that the node's controls are drawn. Otherwise the missing
	// voice field below could just mean that the page was still empty.
	await sees(page, 'FBX')
	const field = (label: string) => page.locator(`[aria-label="${label}"]`)
	expect(await page.$('[aria-label="驱动音频 URL"]')).toBeNull()

	await call(page, 'storage.upsertConfig', { ...bucket.config, isDefault: true })
	// The node stays selected while the plugin is enabled, so the fields have to appear without a
	// new click on it.
	await call(page, 'plugins.enable', 'filmhouse')
	await call(page, 'plugins.dataSet', { pluginId: 'filmhouse', data: { address: vendor.url } })
	await call(page, 'plugins.secretSet', { pluginId: 'filmhouse', key: 'key', value: 'deep secret' })
	await field('参考视频/图片 URL').fill('https://example.com/face.png')
	// This is the name of the audio node on the canvas, not an address. The app has to find the
	// node's sound by it.
	await field('驱动音频 URL').fill('Hello')
	await press(page, '口型同步')
	const board = async () => await call<Board>(page, 'canvas.load', {})
	const film = { type: 'video', data: { videoUrl: expect.stringContaining('vellora-asset://') } }
	// The list must have exactly these three nodes in this order, so a second film or a replaced
	// 3-D node would fail here.
	await vi.waitFor(async () => expect(await board()).toMatchObject({ nodes: [{ id: 'm' }, { id: 'v' }, film] }), 30_000)
	const order = vendor.requests.find(({ method }) => method === 'POST')
	const { refMedia, audio } = JSON.parse(order?.body)
	expect(refMedia).toBe('https://example.com/face.png')
	// The vendor must have got an address that plain fetch can read, and behind it the same bytes
	// as in the asset file.
	expect(new Uint8Array(await (await fetch(audio)).arrayBuffer())).toEqual(SOUND)
})
