import { spawn } from 'node:child_process'
import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'
import { runnerImport } from 'vite'
import { WebSocketServer } from 'ws'
import { benchCanvas } from './bench-canvas.mjs'
import { root } from './setup.mjs'

const { module: user } = await runnerImport(join(root, 'tests/app/settledUser.ts'))
const folder = mkdtempSync(join(tmpdir(), 'vellora-bench-'))
const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : []

const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

/** Connects to the browser of a profile as soon as the browser has written its port there. */
async function attach(profileDir) {
	const portFile = join(profileDir, 'DevToolsActivePort')
	for (;;) {
		const port = existsSync(portFile) && readFileSync(portFile, 'utf8').split('\n')[0]
		if (port) return await puppeteer.connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null })
		await pause(5)
	}
}

async function startApp(userData, script = 'scripts/start.mjs') {
	rmSync(join(userData, 'browser/DevToolsActivePort'), { force: true })
	const env = {
		...process.env,
		...user.SETTLED_ENV,
		VELLORA_USER_DATA: userData,
		VELLORA_FORCE_UNPROTECTED_SECRETS: '1',
		// The app also writes into the settings of coding agents, which are in the home folder.
		HOME: userData,
	}
	const child = spawn(process.execPath, [join(root, script), '--remote-debugging-port=0'], { env, stdio: 'ignore' })
	const exit = new Promise((resolve) => child.once('exit', resolve))
	const browser = await attach(join(userData, 'browser'))
	const target = await browser.waitForTarget((candidate) => candidate.url().includes('/index.html'))
	const page = await target.page()
	const end = () => {
		child.kill('SIGTERM')
		return exit
	}
	return { browser, page, pid: child.pid, end }
}

/** Makes the data of a user with several plugins. Each adds nodes, panels, commands and more. */
function settleWithPlugins(userData, count) {
	user.settleUser(userData)
	const ids = Array.from({ length: count }, (_, number) => `workshop-${number}`)
	for (const id of ids) {
		const plugin = join(userData, 'plugins', id)
		cpSync(join(root, 'tests/app/plugins/workshop'), plugin, { recursive: true })
		writeFileSync(join(plugin, 'manifest.json'), JSON.stringify({ id, name: id, version: '1.0.0', main: 'main.js' }))
	}
	writeFileSync(join(userData, 'enabled-plugins.json'), JSON.stringify(ids))
}

/**
 * Measures the time from the command until the canvas can be used. For comparison, the same browser opens an empty
 * page.
 */
async function benchStart() {
	const [app, withPlugins, empty] = [[], [], []]
	const userData = join(folder, 'start')
	user.settleUser(userData)
	const pluginUser = join(folder, 'plugins')
	settleWithPlugins(pluginUser, 10)
	const startOnce = async (ofUser) => {
		const start = performance.now()
		const { page, end } = await startApp(ofUser)
		await page.waitForSelector(user.OPEN_CANVAS)
		const time = performance.now() - start
		await end()
		return time
	}
	for (let run = 0; run < 6; run++) {
		app.push(await startOnce(userData))
		withPlugins.push(await startOnce(pluginUser))

		const profile = join(folder, 'empty')
		rmSync(join(profile, 'DevToolsActivePort'), { force: true })
		const shown = process.env.DISPLAY ? ['--app=data:text/html,empty'] : ['--headless=new', 'data:text/html,empty']
		const start = performance.now()
		const args = [
			`--user-data-dir=${profile}`,
			'--no-first-run',
			'--disable-background-networking',
			'--remote-debugging-port=0',
			...asRoot,
			...shown,
		]
		const child = spawn(process.env.CHROMIUM_PATH ?? 'chromium', args, { stdio: 'ignore' })
		const browser = await attach(profile)
		const target = await browser.waitForTarget((candidate) => candidate.type() === 'page')
		await (await target.page()).waitForSelector('body')
		empty.push(performance.now() - start)
		const exit = new Promise((resolve) => child.once('exit', resolve))
		await browser.close()
		await exit
	}
	// The first run is left out, because the browser has to create its profile then.
	const reference = median(empty.slice(1))
	const shared = { reference, budget: reference * 3.2 }
	return [
		{ what: 'start until the canvas can be used', ours: median(app.slice(1)), ...shared },
		{ what: 'the same with ten plugins', ours: median(withPlugins.slice(1)), ...shared },
	]
}

/** Measures small calls, saving a large board, and the memory of the main process. */
async function benchCalls() {
	const userData = join(folder, 'calls')
	user.settleUser(userData)
	const { page, browser, pid, end } = await startApp(userData, 'dist/main/main.js')
	await page.waitForSelector(user.OPEN_CANVAS)
	const server = createServer((_request, response) => response.end('<!doctype html>'))
	await new Promise((resolve) => server.listen(0, '127.0.0.1', resolve))
	const echo = new WebSocketServer({ server })
	echo.on('connection', (socket) => socket.on('message', (data, isBinary) => socket.send(data, { binary: isBinary })))

	const blank = await browser.newPage()
	await blank.goto(`http://127.0.0.1:${server.address().port}/`)
	const reference = await blank.evaluate(async () => {
		const socket = new WebSocket('/')
		await new Promise((resolve) => (socket.onopen = resolve))
		const times = []
		for (let call = 0; call < 2000; call++) {
			const start = performance.now()
			await new Promise((resolve) => {
				socket.onmessage = resolve
				socket.send('{"payload":"invoke","args":[["counter","get"],[]]}')
			})
			times.push(performance.now() - start)
		}
		return times.slice(200).reduce((sum, time) => sum + time, 0) / 1800
	})
	await blank.close()

	const call = await page.evaluate(async () => {
		const frame = { payload: 'invoke', args: [['counter', 'get'], []] }
		const times = []
		for (let round = 0; round < 2000; round++) {
			const start = performance.now()
			await globalThis.pageBridge.channels.invoke('ipc:invoke', frame)
			times.push(performance.now() - start)
		}
		return times.slice(200).reduce((sum, time) => sum + time, 0) / 1800
	})

	const save = await page.evaluate(async () => {
		const { channels } = globalThis.pageBridge
		const node = (id) => ({
			id: `n${id}`,
			type: 'note',
			label: 'Note',
			x: id * 10,
			y: 0,
			width: 200,
			height: 100,
			layerId: 'layer-main',
			data: { text: 'x'.repeat(400) },
		})
		const layers = [{ id: 'layer-main', name: 'Base', visible: true, locked: false, color: '#10b981' }]
		const times = []
		for (let round = 0; round < 12; round++) {
			const board = { nodes: Array.from({ length: 2000 }, (_, id) => node(id)), edges: [], layers }
			const start = performance.now()
			// Another window would hear of the change and load the board again. This page does the same with a canvas that it
			// doesn't show.
			const heard = new Promise((resolve) => channels.on('canvas:changed', resolve))
			await channels.invoke('ipc:invoke', {
				payload: 'invoke',
				args: [['canvas', 'save'], [{ ...board, canvasId: 'other-canvas', savedBy: 'bench' }]],
			})
			await heard
			await channels.invoke('ipc:invoke', {
				payload: 'invoke',
				args: [['canvas', 'load'], [{ canvasId: 'other-canvas' }]],
			})
			times.push(performance.now() - start)
		}
		return times.toSorted((a, b) => a - b)[6]
	})
	const memory = residentMegabytes(pid)
	server.close()
	server.closeAllConnections()
	await end()
	return [
		{ what: 'round trip of a small call', ours: call, reference, budget: reference * 2 },
		{ what: 'saving 1 MB until another window has it', ours: save, budget: 150 },
		...(memory ? [{ what: 'memory of the main process', ours: memory, budget: 150, unit: 'MB' }] : []),
	]
}

/** Measures how long the page works to add and save one letter, on a board of 10 MB and on one of 1 MB. */
async function benchEdits() {
	const [small, large] = [await workOfEdit(1_000), await workOfEdit(10_000)]
	return [{ what: 'editing a node on 10 MB, beside 1 MB', ours: large, reference: small, budget: small * 1.5 }]
}

/** The board has 1,000 nodes with texts of this length. Only one node is in view. */
async function workOfEdit(textLength) {
	const userData = join(folder, `edits-${textLength}`)
	const box = { width: 280, height: 180, layerId: 'layer-main', type: 'note', label: 'Text' }
	const nodes = Array.from({ length: 1000 }, (_, id) => ({
		...box,
		id: `n${id}`,
		x: (id % 30) * 300,
		y: id === 0 ? 0 : 9000 + Math.floor(id / 30) * 200,
		data: { text: id === 0 ? 'Once' : 'x'.repeat(textLength) },
	}))
	const layers = [{ id: 'layer-main', name: 'Base', visible: true, locked: false, color: '#10b981' }]
	user.settleUser(userData, { nodes, edges: [], layers })
	const { page, end } = await startApp(userData, 'dist/main/main.js')
	await page.waitForSelector(user.OPEN_CANVAS)
	await page.locator('[data-node-id="n0"] .node-box').click({ count: 2 })
	await page.waitForSelector('[data-text-node-id="n0"]:focus')
	const client = await page.createCDPSession()
	await client.send('Performance.enable', { timeDomain: 'threadTicks' })
	const workedMs = async () => {
		const { metrics } = await client.send('Performance.getMetrics')
		return metrics.find(({ name }) => name === 'TaskDuration').value * 1000
	}
	const times = []
	for (let round = 0; round < 12; round++) {
		const before = await workedMs()
		await page.keyboard.type('a')
		// The board is saved a moment after the last letter.
		await pause(1000)
		times.push((await workedMs()) - before)
	}
	await end()
	// The first rounds are left out, because the page may still be busy with opening the board.
	return median(times.slice(2))
}

/** `undefined` on macOS and Windows, which have no such file. */
function residentMegabytes(pid) {
	if (process.platform !== 'linux') return undefined
	return Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))[1]) / 1024
}

const format = (value, unit = 'ms') => (value === undefined ? '' : `${value.toFixed(value < 10 ? 2 : 0)} ${unit}`)

try {
	const rows = [
		...(await benchStart()),
		...(await benchCalls()),
		...(await benchEdits()),
		...(process.argv.includes('--no-canvas') ? [] : await benchCanvas()),
	]
	console.log('| what | ours | reference | with all nodes | at most | |\n|---|---|---|---|---|---|')
	for (const { what, ours, reference, wholeReference, budget, unit } of rows) {
		const verdict = ours <= budget ? 'met' : 'MISSED'
		const figures = [ours, reference, wholeReference, budget].map((value) => format(value, unit))
		console.log(`| ${[what, ...figures, verdict].join(' | ')} |`)
	}
} finally {
	rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 })
}
