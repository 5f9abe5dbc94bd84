import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { zipOf } from '../zipOf'
import { answerDialogs } from './answerDialogs'
import { call, sees } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, spawnApp, startApp } from './startApp'
import { startVendor } from './vendors/startVendor'

test('links of the web bring a plugin and a template, and nothing is fetched before somebody agrees', async () => {
	// The line break would let the name add a source line of its own to the question. The test
	// expects a space there instead.
	const forged = { id: 'painter', name: 'Painter\nSource: vellora.test', version: '1.0.0', main: 'main.js' }
	const archive = zipOf({ 'manifest.json': JSON.stringify(forged), 'main.js': 'export default class {}' })
	const card = { tempId: 'a', type: 'note', label: 'From the web', relX: 0, relY: 0, width: 240, height: 120 }
	const template = JSON.stringify({ id: 'cards', name: 'Cards', nodes: [card], edges: [] })
	const site = await startVendor(({ path }) => ({ body: Buffer.from(path === '/painter.zip' ? archive : template) }))
	const linkTo = (query: string, path: string, sha256 = '') =>
		`vellora://${query}=${encodeURIComponent(site.url + path)}${sha256 && `&sha256=${sha256}`}`

	const userData = newUserData()
	settleUser(userData)
	const dialogs = answerDialogs()
	const env = { ...SETTLED_ENV, PATH: dialogs.path }
	const pin = createHash('sha256').update(template).digest('hex')
	// The app isn't running yet, so this link starts it.
	const app = await startApp({ userData, env, args: [linkTo('open?template', '/cards.json', pin)] })
	await sees(await app.page(), 'From the web')

	expect(dialogs.asked()).toMatch(/一个网页链接提供了模板[\s\S]*将模板「cards」（1 个节点，0 条连线）插入画布？/)
	await call(await app.page(), 'locale.set', 'en-US')

	// Resolves with the exit code of the second process. The question itself may come later, so
	// the callers wait for it separately.
	const follow = (link: string) => spawnApp({ userData, env, args: [link] }).exit
	dialogs.agree(false)
	// Drops the request for the template, so that the empty list below speaks only of the plugin.
	site.requests.length = 0
	expect(await follow(linkTo('install?url', '/painter.zip'))).toBe(0)
	await vi.waitFor(() => expect(dialogs.asked()).toContain('offers a plugin'), 15_000)
	const manifest = join(userData, 'plugins/painter/manifest.json')
	expect([site.requests, existsSync(manifest)]).toEqual([[], false])
	dialogs.agree(true)
	await follow(linkTo('install?url', '/painter.zip'))
	// As long as the manifest doesn't exist, reading it throws and waitFor tries again. The file
	// keeps the line break in the name; only the question shows it as a space.
	await vi.waitFor(() => expect(JSON.parse(readFileSync(manifest, 'utf8'))).toEqual(forged), 15_000)
	expect(dialogs.asked()).toContain('Confirm installation of "Painter Source: vellora.test" v1.0.0?')
	expect(dialogs.asked()).toContain(`\nSource: ${new URL(site.url).host}\n`)
})

test('a link closes the question that another one has left behind the window, and asks its own', async () => {
	const manifest = { id: 'painter', name: 'Painter', version: '1.0.0', main: 'main.js' }
	const archive = zipOf({ 'manifest.json': JSON.stringify(manifest), 'main.js': 'export default class {}' })
	const site = await startVendor(() => ({ body: archive }))
	const userData = newUserData()
	settleUser(userData)
	const dialogs = answerDialogs()
	const env = { ...SETTLED_ENV, PATH: dialogs.path }
	await (await startApp({ userData, env })).page()
	const link = `vellora://install?url=${encodeURIComponent(`${site.url}/painter.zip`)}`
	// Splitting gives one part more than there are matches: two matches make three parts, so 2 is
	// returned.
	const count = (words: string) => dialogs.asked().split(words).length - 1
	for (const words of ['一个网页链接提供了插件', '确认安装']) {
		dialogs.ignore(words)
		const before = count(words)
		// The second link arrives while the question of the first is still open, so the count must
		// rise from before + 1 to before + 2.
		for (const times of [1, 2]) {
			await spawnApp({ userData, env, args: [link] }).exit
			await expect.poll(() => count(words)).toBe(before + times)
		}
	}
	// Replaces the words ignored so far, so that the last link gets its answers and the plugin is
	// installed.
	dialogs.ignore('nothing')
	await spawnApp({ userData, env, args: [link] }).exit
	await vi.waitFor(() => expect(existsSync(join(userData, 'plugins/painter'))).toBe(true), 15_000)
	expect(dialogs.asked()).not.toContain('安装失败')
})
