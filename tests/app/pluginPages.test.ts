/*
 * Runs the app with plugins that add parts to its windows, fail, block or are used in haste. Most
 * tests write the plugin and the user data first, start the app on them and then read the result
 * from the page, from calls to the main process or from files on disk. Where a plugin blocks the
 * app, the same user data is used for the next start, since the app has to learn from what the
 * last run left there. Vendors are local servers whose recorded requests show how often something
 * was ordered.
 */
import { cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { answerDialogs } from './answerDialogs'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, processesOf, startApp } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { PICTURE } from './vendors/pictures'
import { startVendor } from './vendors/startVendor'

const folderOf = (userData: string, plugin: string) => join(userData, 'plugins', plugin)

function addPlugin(userData: string, plugin: string): void {
	cpSync(join(import.meta.dirname, 'plugins', plugin), folderOf(userData, plugin), { recursive: true })
}

test('a plugin adds its nodes, buttons and settings to open windows, where an update takes their place and a fault is told', async () => {
	const userData = newUserData()
	const picture = { id: 'p', type: 'image', label: 'Picture', x: 0, y: 300, width: 180, height: 320 }
	settleUser(userData, { nodes: [{ ...picture, layerId: 'layer-main' }], edges: [], layers: [] })
	addPlugin(userData, 'workshop')
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.locator(OPEN_CANVAS).wait()
	await call(page, 'windows.open', 'settings')
	const settings = await app.page('settings')
	// Enabled after both windows are open, so the parts of the plugin have to appear without a
	// reload.
	await call(page, 'plugins.enable', 'workshop')

	await press(page, 'Add a card')
	await sees(page, 'Made in the workshop')
	await press(settings, 'Workshop', 'tab')
	await sees(settings, 'What the door says')

	await page.locator('[data-node-id="p"]').click()
	// The buttons for a node show once it is selected. One of them throws when asked whether it is
	// visible, which must not keep this one away.
	await sees(page, 'Praise')
	await call(page, 'windows.open', 'plugins')
	await sees(await app.page('plugins'), 'Vellora: visible() of the button "weigh" threw')

	// The files change first. Enabling the plugin again then has to load the new words.js as well,
	// not only the new manifest.
	writeFileSync(join(folderOf(userData, 'workshop'), 'words.js'), "export const greeting = 'Better than before'")
	const manifest = { id: 'workshop', name: 'Workshop Plus', version: '1.1.0', main: 'main.js' }
	writeFileSync(join(folderOf(userData, 'workshop'), 'manifest.json'), JSON.stringify(manifest))
	await call(page, 'plugins.enable', 'workshop')
	await sees(page, 'Better than before')
	await sees(settings, 'Workshop Plus')

	// This plugin fails only in the window with the canvas.
	mkdirSync(folderOf(userData, 'shy'))
	// Throws only where the address has no query, which is the case for the canvas.
	const shy = "export default class { onload() { if (!location.search) throw new Error('Not here') } }"
	writeFileSync(join(folderOf(userData, 'shy'), 'main.js'), shy)
	const shyManifest = { id: 'shy', name: 'Shy', version: '1.0.0', main: 'main.js' }
	writeFileSync(join(folderOf(userData, 'shy'), 'manifest.json'), JSON.stringify(shyManifest))
	await call(page, 'plugins.enable', 'shy')
	await sees(page, '插件「Shy」无法在此窗口运行')
})

test('of plugins that start together, the one that blocks the windows is found and disabled, and no other', async () => {
	const userData = newUserData()
	settleUser(userData)
	const plugins = ['patient', 'stuck', 'workshop']
	for (const plugin of plugins) addPlugin(userData, plugin)
	// All three are enabled before the first start, so the app can't tell from the order of
	// enabling which one blocks.
	writeFileSync(join(userData, 'enabled-plugins.json'), JSON.stringify(plugins))
	const dialogs = answerDialogs()
	dialogs.agree(true)
	const app = await startApp({ userData, env: { ...SETTLED_ENV, PATH: dialogs.path } })
	// The window blocks first with all plugins, and then again when they are loaded one by one.
	const stored = () => readFileSync(join(userData, 'enabled-plugins.json'), 'utf8')
	// Long enough for both blocks, and checked in short steps. The list on disk is read because
	// the window can't answer while it is stuck.
	await vi.waitFor(() => expect(stored()).not.toContain('stuck'), { timeout: 120_000, interval: 100 })
	const page = await app.page()
	await sees(page, '「Stuck」')
	await page.locator(OPEN_CANVAS).wait()
	await page.locator('::-p-aria([name="Add a card"])').wait()
	const enabled = await call<{ id: string }[]>(page, 'plugins.listEnabled')
	const isEnabled = (plugin: string) => enabled.some(({ id }) => id === plugin)
	// Keeps the order of the list above and leaves out other enabled plugins, so only the fate of
	// these three counts.
	expect(plugins.filter(isEnabled)).toEqual(['patient', 'workshop'])
}, 180_000)

/** Adds an enabled plugin of these files, which has to be trusted. */
function writePlugin(userData: string, id: string, files: { 'main.js': string; 'service.js'?: string }): void {
	const folder = folderOf(userData, id)
	mkdirSync(folder, { recursive: true })
	const manifest = { id, name: id, version: '1.0.0', main: 'main.js', nodeEntry: 'service.js', trust: 'trusted' }
	for (const [name, content] of Object.entries({ ...files, 'manifest.json': JSON.stringify(manifest) }))
		writeFileSync(join(folder, name), content)
	// Replaces the whole list, so this is the one plugin that the test enables.
	writeFileSync(join(userData, 'enabled-plugins.json'), JSON.stringify([id]))
}

/** Starts the app, and kills it once this file is there. */
async function killAfter(userData: string, file: string): Promise<void> {
	const app = await startApp({ userData, env: SETTLED_ENV })
	// The file has to be absent before the start, or the app would be killed before the plugin has
	// done its harm.
	await vi.waitFor(() => expect(existsSync(join(userData, file))).toBe(true), { timeout: 40_000, interval: 100 })
	// SIGKILL can't be handled, so the app has no chance to tidy up and leaves its files as they
	// were in the middle of the run.
	app.process.kill('SIGKILL')
	await app.exit
	// The next start uses the same folder, so no process of this run may be left in it.
	await vi.waitFor(() => expect(processesOf(userData)).toEqual([]), 20_000)
}

// The first service blocks while its code is being loaded. The second returns at once and blocks
// from a timer, after an await, when loading is long over.
test.each([
	['while it is loaded', 'while (true) {}'],
	['later', 'setTimeout(async () => { await null; while (true) {} })'],
])(
	'a plugin that blocks the main process %s is named and disabled at the next start',
	async (_, service) => {
		const userData = newUserData()
		settleUser(userData)
		const main = 'export default class { constructor(_, app) { this.onload = () => app.provider.register() } }'
		writePlugin(userData, 'endless', { 'main.js': main, 'service.js': service })
		// The app is killed as soon as this file exists, so it is still there at the next start.
		await killAfter(userData, 'running-plugin.txt')
		const { page } = await openCanvas(userData)
		await sees(page, '插件「endless」让应用停止了响应，已将它停用')
		const enabled = await call<{ id: string }[]>(page, 'plugins.listEnabled')
		expect(enabled.map(({ id }) => id)).not.toContain('endless')
	},
	120_000,
)

test('a window that a plugin has blocked twice after its start opens without plugins, and says so', async () => {
	const userData = newUserData()
	settleUser(userData)
	// Saving comes first and creates the file that killAfter waits for. The loop starts in a
	// timer, so onload itself ends normally and the window blocks only after its start.
	const main = `export default class {
		constructor(_, app) { this.app = app }
		async onload() {
			await this.app.storage.save({})
			setTimeout(() => { while (true) {} })
		}
	}`
	writePlugin(userData, 'looper', { 'main.js': main })
	// Two blocked runs are needed before the third start goes without plugins. The file is removed
	// after each, so that the second run can't be taken for blocked too early.
	for (let times = 0; times < 2; times++) {
		await killAfter(userData, 'plugin-data/looper.json')
		rmSync(join(userData, 'plugin-data/looper.json'))
	}
	const { app, page } = await openCanvas(userData)
	await sees(page, '此窗口已连续两次停止响应')
	await call(page, 'windows.open', 'plugins')
	await sees(await app.page('plugins'), '画布已连续两次停止响应')
	// The plugin stays enabled: only the window left it out, and the choice of the user is kept.
	expect(await call(page, 'plugins.listEnabled')).toContainEqual(expect.objectContaining({ id: 'looper' }))
}, 120_000)

test('a node of a plugin that is run twice in haste makes one picture, and what people write in one is one step back', async () => {
	const userData = newUserData()
	const node = (id: string, type: string, x: number, data = {}) => {
		return { id, type, label: id, x, y: 0, width: 240, height: 180, layerId: 'layer-main', data }
	}
	const nodes = [
		node('easel', 'atelier.easel', 0, { prompt: 'A red point' }),
		node('card', 'atelier.card', 300),
		node('sketch', 'image', 600),
	]
	settleUser(userData, { nodes, edges: [], layers: [] })
	addPlugin(userData, 'atelier')
	writeFileSync(join(userData, 'enabled-plugins.json'), '["atelier"]')
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	// Keeps hold of this very field. Later checks read its value, so they would fail if the node
	// were built anew while people write.
	const words = await page.waitForSelector('[data-node-id="card"] textarea')
	await page.locator('[data-node-id="sketch"]').click()
	await page.keyboard.press('Delete')
	// The removal makes a step in the history before the writing, which shows below how far one
	// undo goes.
	await page.waitForSelector('[data-node-id="sketch"]', { hidden: true })
	await words!.click()
	await page.keyboard.type('o'.repeat(100))
	// Clicks beside the nodes, so that the field loses the focus and the writing is finished.
	await page.mouse.click(40, 400)
	const undo = () => press(page, '撤销 (Ctrl+Z)')
	await undo()
	// One undo takes back all 100 letters, and the sketch stays deleted. Only the second undo
	// brings it back.
	await page.waitForFunction((field) => (field as HTMLTextAreaElement).value === '', {}, words)
	expect(await page.$('[data-node-id="sketch"]')).toBeNull()
	await undo()
	await page.waitForSelector('[data-node-id="sketch"]')

	// The button is below more fields than fit into the window.
	await page.locator('[data-node-id="card"]').click({ offset: { x: 20, y: 160 } })
	await press(page, '提交')
	// The text is empty after the undo, so nothing follows the word Sent and its space.
	await page.waitForFunction((field) => (field as HTMLTextAreaElement).value === 'Sent ', {}, words)

	await page.locator('[data-node-id="easel"]').click({ offset: { x: 20, y: 160 } })
	const run = await page.waitForSelector('::-p-aria([name="运行"][role="button"])')
	// Both clicks happen in one go inside the page, before it can draw the button in another
	// state. Two clicks from the test would leave time between them.
	await run!.evaluate((button) => {
		for (let times = 0; times < 2; times++) (button as HTMLElement).click()
	})
	await page.waitForSelector('[data-node-id] img')
	// A list has to match in length too, so this allows exactly one job.
	expect((await call<{ rows: object[] }>(page, 'jobs.list', {})).rows).toMatchObject([{ modelId: 'oil' }])
})

test('new nodes of the demo plugin ask its service for one picture each, however hastily they are run, and show it', async () => {
	// Gives the picture only for the stored secret. A request without it gets 401, and the node
	// would show no image.
	const service = await startVendor(({ headers }) => {
		if (headers.authorization !== 'Bearer deep secret') return { status: 401 }
		return { headers: { 'content-type': 'image/png' }, body: PICTURE.png }
	})
	const userData = newUserData()
	settleUser(userData)
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.locator(OPEN_CANVAS).wait()
	const pluginId = 'minidemo'
	await call(page, 'plugins.enable', pluginId)
	await call(page, 'plugins.dataSet', { pluginId, data: { address: service.url } })
	await call(page, 'plugins.secretSet', { pluginId, key: 'key', value: 'deep secret' })

	for (const kind of ['示例图片', '示例草图']) {
		await page.mouse.click(900, 300, { button: 'right' })
		await press(page, kind, 'menuitem')
		// Picks the node that has no image yet. In the second round the first node already shows
		// one, so the new node is found.
		const node = await page.waitForSelector('[data-node-id]:not(:has(img))')
		await node!.click({ offset: { x: 100, y: 200 } })
		const run = await page.waitForSelector('::-p-aria([name="运行"][role="button"])')
		await run!.evaluate((button) => {
			for (let times = 0; times < 2; times++) (button as HTMLElement).click()
		})
		await node!.waitForSelector('img')
		// An img element alone is not enough: its width stays 0 if the picture could not be
		// loaded.
		await page.waitForFunction((node) => node!.querySelector('img')!.naturalWidth > 0, {}, node)
	}
	// Two kinds of nodes were run with two clicks each. Two requests instead of four show that the
	// second click of each was ignored.
	expect(service.requests.map(({ path }) => path)).toEqual(
		Array(2).fill(`/?${new URLSearchParams({ prompt: '黄昏的灯塔' })}`),
	)
})

test('the demo plugin can be tried in the console, beside a copy too: its workflow orders a picture and a film', async () => {
	const apiKey = 'right'
	const vendor = await startVendor(minimaxImages({ apiKey }), minimaxVideo({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'vendor', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1` })
	// The copy needs an id of its own, so minidemo is replaced in the manifest and in the service
	// before the plugin is enabled.
	cpSync(folderOf(userData, 'minidemo'), folderOf(userData, 'copy'), { recursive: true })
	for (const name of ['manifest.json', 'service.js']) {
		const file = join(folderOf(userData, 'copy'), name)
		writeFileSync(file, readFileSync(file, 'utf8').replaceAll('minidemo', 'copy'))
	}
	/** Runs a line in the console of the window, and returns the result. */
	const run = <Answer>(line: string) => page.evaluate(line) as Promise<Answer>
	// Gives one text for each entry, of its id, or its type if it has no id, and its name.
	const names = (helper: string) => run<string[]>(`${helper}().map(({ id, type, name }) => (id ?? type) + ' ' + name)`)

	for (const plugin of ['minidemo', 'copy']) {
		await call(page, 'plugins.enable', plugin)
		await sees(page, `${plugin} 插件已加载`)
	}
	// The id of the plugin stands before each entry, so the same entry of both plugins can exist
	// side by side.
	const ofBoth = (entry: string) => ['minidemo', 'copy'].map((plugin) => `${plugin}:${entry}`)
	expect(await names('demoListAgents')).toEqual(ofBoth('director Director Agent'))
	expect(await names('demoListAssetTypes')).toEqual(ofBoth('character-pack Character Pack'))
	await call(page, 'plugins.disable', 'copy')
	// Only the entry of the copy disappears. The one of the original has to survive although both
	// come from the same code.
	await expect.poll(() => names('demoListAssetTypes')).toEqual(['minidemo:character-pack Character Pack'])

	// Evaluating a line waits for a promise that it returns. With void the line gives undefined,
	// so the test goes on while the workflow runs.
	await run("void demoRunWorkflow('minidemo:pipeline')")
	const ordered = async () => (await call<{ rows: object[] }>(page, 'jobs.list', {})).rows
	// Exactly two jobs are expected, the film listed before the picture. The picture has to be
	// completed, while the state of the film is left open.
	await expect.poll(ordered).toMatchObject([{ type: 'video_gen' }, { type: 'image_gen', status: 'completed' }])
})
