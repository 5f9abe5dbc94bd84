/*
 * Builds a Debian package with the release script, unpacks it and runs the app from there, with a
 * PATH that leads to no Node.js. One local server hands out the release folder as the update feed,
 * another plays the vendor of pictures and films. The app then takes two updates: the first works
 * and has to finish a film ordered before it, the second ends at its start, so that the app has to
 * return to the first. Each step builds on the user data that the step before has left.
 */
import { execFile, execFileSync, spawnSync } from 'node:child_process'
import { generateKeyPairSync } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, orderFor, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { attach, newUserData, spawnApp, startApp } from './startApp'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor, type VendorApi } from './vendors/startVendor'

const { findFeed, writeFeed } = await import('../../scripts/release/feed.mjs' as string)

const root = join(import.meta.dirname, '../..')

/** Makes a folder with all programs but those of Node.js. */
function pathWithoutNode(folder: string): string {
	mkdirSync(folder)
	// Links every program under its own name except the five that match, so that the app still
	// finds the usual tools of the system but fails if it relies on an installed Node.js.
	for (const name of readdirSync('/usr/bin')) {
		if (!/^(node|nodejs|npm|npx|corepack)$/.test(name)) symlinkSync(join('/usr/bin', name), join(folder, name))
	}
	return folder
}

/**
 * The width is undefined without an image and 0 until the file is decoded, so the wait ends only
 * when a picture can really be seen.
 */
const isShown = (page: Page) =>
	page.waitForFunction(() => document.querySelector<HTMLImageElement>('[data-node-id="a"] img')?.naturalWidth)

test('people install a package that needs no Node.js, and it updates itself, back too when the new version fails', async () => {
	const folder = newUserData()
	const feedServer = await startVendor(({ path }) => {
		// Looks the file up anew for each request, so that versions offered later are found
		// without a restart of the server.
		const file = join(folder, 'release', path)
		return existsSync(file) ? { body: readFileSync(file) } : undefined
	})
	onTestFinished(feedServer.close)
	const key = generateKeyPairSync('ed25519').privateKey.export({ type: 'pkcs8', format: 'pem' }) as string
	writeFileSync(join(folder, 'key.pem'), key)
	const makers = { VELLORA_FEED_URL: `${feedServer.url}/feed`, VELLORA_RELEASE_KEY: join(folder, 'key.pem') }
	const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))

	const release = ['scripts/release.mjs', '--quick', '--folder', join(folder, 'release')]
	// Runs asynchronously, because the script asks the feed, and this process serves the feed.
	await promisify(execFile)(process.execPath, release, { cwd: root, env: { ...process.env, ...makers } })
	const unpacked = join(folder, 'unpacked')
	const [deb] = readdirSync(join(folder, 'release')).filter((name) => name.endsWith('.deb'))
	execFileSync('dpkg-deb', ['-x', join(folder, 'release', deb!), unpacked])
	const secrets = [root, ...key.split('\n').slice(1, 2)].flatMap((text) => ['-e', text])
	// With -l, grep prints the names of files that contain one of the texts. Empty output means
	// that neither is in the package.
	expect(spawnSync('grep', ['-rlF', ...secrets, unpacked], { encoding: 'utf8' }).stdout).toBe('')

	let isFilmMade = false
	// Reports the film as running until isFilmMade is set, and returns undefined for everything
	// else. It is listed before seedance, so that the film can't be finished before the first
	// update is installed.
	const filming: VendorApi = ({ method, path }) =>
		method === 'GET' && path.includes('/tasks/') && !isFilmMade ? { body: { id: 'f', status: 'running' } } : undefined
	const vendor = await startVendor(filming, seedream({ apiKey: 'key' }), seedance({ apiKey: 'key' }))
	onTestFinished(vendor.close)
	// The name of the folder is not ASCII while LC_ALL below is C, so the app has to cope with
	// such a path in a plain locale.
	const userData = join(folder, '数据')
	const nodes = [
		{ id: 'a', type: 'image', x: 0, y: 0, width: 240, height: 240 },
		{ id: 'film', type: 'video', x: 300, y: 0, width: 320, height: 180 },
	]
	settleUser(userData, { nodes, edges: [] })
	const entry = readFileSync(join(unpacked, 'usr/share/applications/vellora.desktop'), 'utf8')
	// Takes the command from the desktop entry, as a click on its icon would: a line "Exec=name
	// %u" leads to usr/bin/name. An entry of another form ends the test here.
	const program = [join(unpacked, 'usr/bin', /^Exec=(\w+) %u$/m.exec(entry)![1]!)]
	const env = { ...SETTLED_ENV, PATH: pathWithoutNode(join(folder, 'bin')), SHELL: '', LC_ALL: 'C' }
	const installed = await startApp({ userData, env, program })
	// The app has to be found by its folder. The first process ends once the window is open, and updates restart the app.
	onTestFinished(() => endAll(folder))
	const canvas = await installed.page()
	await canvas.waitForSelector(OPEN_CANVAS)
	const apiHost = `${vendor.url}/api/v3`
	await call(canvas, 'providers.upsert', { id: 'o', type: 'doubao', apiKey: 'key', apiHost, isDefault: true })
	await orderFor(canvas, 'a', 'A city of glass')
	await isShown(canvas)
	await orderFor(canvas, 'film', 'Rain on glass')
	expect(await installed.exit).toBe(0)
	await call(canvas, 'jobs.stats')

	const feed = findFeed(makers)
	const offer = (version: string, makeApp: (stage: string) => void) =>
		writeFeed({ feed, version, folder: join(folder, 'release'), makeApp, isQuick: true })
	// Goes through the update as a user does, from the settings to the restart, and returns the
	// pages of the app that runs afterwards. The version has to be offered in the feed before.
	const update = async (version: string, canvas: Page, page: (role: string) => Promise<Page>) => {
		await press(canvas, '设置')
		const settings = await page('settings')
		await press(settings, '关于', 'tab')
		await press(settings, '检查更新')
		await press(settings, '下载更新')
		// Chromium writes its debugging port into this file. Without the removal, the port of the
		// closing app could be taken for that of the new one.
		rmSync(join(userData, 'browser/DevToolsActivePort'))
		await press(settings, '重启并安装')
		await vi.waitFor(() => expect(readdirSync(join(userData, 'versions'))).toContain(version), 30_000)
		// The user starts the app again while it is still closing.
		spawnApp({ userData, env, program, args: ['--remote-debugging-port=0'] })
		const next = await attach(userData)
		return { ...next, canvas: await next.page() }
	}

	// Further digits make the later versions: 1.4.2 would be followed by 1.4.29 and then 1.4.299.
	const newer = `${version}9`
	await offer(newer, (stage) => {
		// With -l, cp makes hard links instead of copies, and with -T it fills the stage itself
		// instead of a folder inside it.
		execFileSync('cp', ['-rlT', join(unpacked, 'usr/lib/vellora'), stage])
		const main = join(stage, 'dist/main/main.js')
		const text = readFileSync(main, 'utf8').replaceAll(`\`${version}\``, `\`${newer}\``)
		// The file is a hard link, so writing into it would change main.js of the unpacked package
		// too. Removing it first gives the stage a file of its own.
		rmSync(main)
		writeFileSync(main, text)
	})
	const updated = await update(newer, canvas, installed.page)
	expect(await call(updated.canvas, 'system.getAppInfo')).toMatchObject({ version: newer })
	await isShown(updated.canvas)
	isFilmMade = true
	await updated.canvas.waitForSelector('[data-node-id="film"] video', { timeout: 30_000 })
	// One order in total shows that the updated app went on asking for the same film and did not
	// order it a second time.
	expect(vendor.requests.filter(({ method, path }) => method === 'POST' && path.endsWith('/tasks'))).toHaveLength(1)

	const broken = `${version}99`
	// In place of Node.js, this version has a script without commands, which ends at once.
	await offer(broken, (stage) => writeFileSync(join(stage, 'node'), '#!/bin/sh\n', { mode: 0o755 }))
	const again = await update(broken, updated.canvas, updated.page)
	expect(await call(again.canvas, 'system.getAppInfo')).toMatchObject({ version: newer })
	await press(again.canvas, '设置')
	const settings = await again.page('settings')
	await press(settings, '关于', 'tab')
	await sees(settings, `${broken} 版本一启动就退出了`)
	// The folder of the broken version has to be gone, and the one that works stays along with its
	// mark.
	await vi.waitFor(() => expect(readdirSync(join(userData, 'versions')).sort()).toEqual([newer, `worked-${newer}`]))
	expect(installed.log()).not.toContain('the jobs could not be read')

	// The files of the running version disappear, as if another package had replaced it.
	for (const assets of ['dist/main/assets', 'dist/renderer/assets'])
		rmSync(join(userData, 'versions', newer, assets), { recursive: true })
	const reading = call(again.canvas, 'scripts.parse', { rawText: 'Rain.' })
	await expect(reading).rejects.toThrow('Vellora was updated meanwhile. Please close it and open it again.')
	await press(again.canvas, 'AI 代理对话 (ACP)')
	await sees(again.canvas, '请关闭后重新打开')
}, 180_000)

/** Ends all processes that were started from this folder. */
async function endAll(folder: string): Promise<void> {
	// The folder alone would match other programs with that path in their arguments, hence the
	// second condition. parseInt reads the process id at the start of the line and stops at the
	// space after it.
	const findPids = () =>
		execFileSync('ps', ['-eo', 'pid,args'], { encoding: 'utf8' })
			.split('\n')
			.filter((line) => line.includes(folder) && line.includes('start.mjs'))
			.map((line) => Number.parseInt(line, 10))
	for (const pid of findPids()) process.kill(pid)
	// Waits for the processes to end, since kill only sends the signal.
	await vi.waitFor(() => expect(findPids()).toEqual([]), 20_000)
}
