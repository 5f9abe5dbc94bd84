import { join } from 'node:path'
import { expect, test } from 'vitest'
import { answerDialogs } from './answerDialogs'
import { call } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'

const pluginFolder = (name: string) => join(import.meta.dirname, 'plugins', name)

test('a plugin from a folder is installed, enabled, and its files reach the pages', async () => {
	const userData = newUserData()
	settleUser(userData)
	const dialogs = answerDialogs()
	const app = await startApp({ userData, env: { ...SETTLED_ENV, PATH: dialogs.path } })
	const page = await app.page()
	dialogs.choose(pluginFolder('greeter'))
	await call(page, 'plugins.installFromLocal')
	const manifest = { id: 'greeter', name: 'Greeter', version: '1.0.0', main: 'main.js', permissions: ['Greets people'] }
	expect(await call(page, 'plugins.listEnabled')).toEqual([{ id: 'greeter', manifest }])
	const greeting = `import(pageBridge.fileUtils.readableUrl('vellora-plugin://greeter/words.js?v=1')).then((words) => words.greeting)`
	expect(await page.evaluate(greeting)).toBe('Hello')
	const again = call(page, 'plugins.installFromLocal')
	await expect(again).rejects.toThrow('already installed')
})
