import { cpSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { answerDialogs } from './answerDialogs'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'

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
	await call(page, 'plugins.enable', 'workshop')

	await press(page, 'Add a card')
	await sees(page, 'Made in the workshop')
	await press(settings, 'Workshop', 'tab')
	await sees(settings, 'What the door says')

	await page.locator('[data-node-id="p"]').click()
	await sees(page, 'Praise')
	await call(page, 'windows.open', 'plugins')
	await sees(await app.page('plugins'), 'Vellora: visible() of the button "weigh" threw')

	writeFileSync(join(folderOf(userData, 'workshop'), 'words.js'), "export const greeting = 'Better than before'")
	const manifest = { id: 'workshop', name: 'Workshop Plus', version: '1.1.0', main: 'main.js' }
	writeFileSync(join(folderOf(userData, 'workshop'), 'manifest.json'), JSON.stringify(manifest))
	await call(page, 'plugins.enable', 'workshop')
	await sees(page, 'Better than before')
	await sees(settings, 'Workshop Plus')
})

test('of plugins that start together, the one that blocks the windows is found and disabled, and no other', async () => {
	const userData = newUserData()
	settleUser(userData)
	const plugins = ['patient', 'stuck', 'workshop']
	for (const plugin of plugins) addPlugin(userData, plugin)
	writeFileSync(join(userData, 'enabled-plugins.json'), JSON.stringify(plugins))
	const dialogs = answerDialogs()
	dialogs.agree(true)
	const app = await startApp({ userData, env: { ...SETTLED_ENV, PATH: dialogs.path } })
	// Once together, once one after the other.
	const blocks = () => app.log().match(/render-process-gone/g)
	await vi.waitFor(() => expect(blocks()).toHaveLength(2), { timeout: 90_000, interval: 100 })
	const page = await app.page()
	await sees(page, '「Stuck」')
	await page.locator(OPEN_CANVAS).wait()
	await page.locator('::-p-aria([name="Add a card"])').wait()
	const enabled = await call<{ id: string }[]>(page, 'plugins.listEnabled')
	const isEnabled = (plugin: string) => enabled.some(({ id }) => id === plugin)
	expect(plugins.filter(isEnabled)).toEqual(['patient', 'workshop'])
})
