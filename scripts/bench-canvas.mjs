import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import puppeteer from 'puppeteer-core'
import { build, preview } from 'vite'
import { root } from './setup.mjs'

const BOARD_SIZES = [300, 2000, 5000]
const STEPS = 60
/** What xyflow's wheel needs for the same tenth of zoom that ours takes. */
const WHEEL_DELTA = 76

/**
 * Pans, zooms and drags on seeded boards and answers, for each, the 95th percentile of script, style and layout in
 * milliseconds a frame: ours, the reference drawn by `@xyflow/react`, and the most we allow ourselves.
 */
export async function benchCanvas({ executablePath = process.env.VELLORA_CHROMIUM ?? '/usr/bin/chromium', sizes = BOARD_SIZES } = {}) {
	const outDir = await mkdtemp(join(tmpdir(), 'vellora-bench-'))
	const configFile = join(root, 'vite.config.ts')
	const input = join(root, 'renderer/bench/index.html')
	await build({ configFile, logLevel: 'error', build: { outDir, rollupOptions: { input } } })
	const server = await preview({ configFile, logLevel: 'error', build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
	const browser = await puppeteer.launch({
		executablePath,
		defaultViewport: { width: 1600, height: 1000 },
		args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
	})
	try {
		const rows = []
		for (const size of sizes) {
			const address = `${server.resolvedUrls.local[0]}bench/index.html?nodes=${size}`
			const ours = await measureBoard(browser, address, '.node')
			const reference = await measureBoard(browser, `${address}&draw=reference`, '.react-flow__node')
			for (const what of Object.keys(ours)) {
				const budget = reference[what] / 2
				rows.push({ what: `${what}, ${size} nodes`, ours: ours[what], reference: reference[what], budget })
			}
		}
		return rows
	} finally {
		await browser.close()
		await server.close()
		await rm(outDir, { recursive: true, force: true })
	}
}

async function measureBoard(browser, address, nodeSelector) {
	const page = await browser.newPage()
	await page.goto(address)
	await page.waitForSelector(nodeSelector)
	const frames = await frameMeter(page)
	const { mouse } = page
	const centre = { x: 800, y: 500 }

	const drag = async (from, toward) => {
		await mouse.move(from.x, from.y)
		await mouse.down()
		const figure = await frames((step) => mouse.move(from.x + toward.x * step, from.y + toward.y * step))
		await mouse.up()
		return figure
	}
	const pan = await drag(await emptySpot(page, nodeSelector), { x: -11, y: -7 })
	await mouse.move(centre.x, centre.y)
	const zoom = await frames((step) => mouse.wheel({ deltaY: step <= 20 || step > 40 ? WHEEL_DELTA : -WHEEL_DELTA }))

	await page.goto(address)
	await page.waitForSelector(nodeSelector)
	await page.evaluate(() => globalThis.useSelectTool?.())
	const node = await centreOf(page, nodeSelector, centre)
	const dragging = await drag(node, { x: 4, y: 3 })
	await page.close()
	return { pan, zoom, 'drag one node': dragging }
}

/** Runs one step a frame and answers what the page worked for it, at the 95th percentile. */
async function frameMeter(page) {
	const devtools = await page.createCDPSession()
	await devtools.send('Performance.enable')
	const worked = async () => {
		const { metrics } = await devtools.send('Performance.getMetrics')
		const seconds = (name) => metrics.find((metric) => metric.name === name).value
		return 1000 * (seconds('ScriptDuration') + seconds('RecalcStyleDuration') + seconds('LayoutDuration'))
	}
	const twoFrames = () =>
		page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done()))))

	return async (act) => {
		const durations = []
		await twoFrames()
		for (let step = 1; step <= STEPS; step++) {
			const before = await worked()
			await act(step)
			await twoFrames()
			durations.push((await worked()) - before)
		}
		return durations.sort((a, b) => a - b)[Math.floor(0.95 * STEPS)]
	}
}

/** A point near the middle of the window that no node covers. */
const emptySpot = (page, nodeSelector) =>
	page.evaluate((selector) => {
		for (let x = 800; x < 1600; x += 10) {
			const hit = document.elementFromPoint(x, 500)
			if (!hit.closest(selector) && !hit.closest('[data-edge-id], .react-flow__edge')) return { x, y: 500 }
		}
	}, nodeSelector)

const centreOf = (page, nodeSelector, near) =>
	page.evaluate(
		(selector, { x, y }) => {
			const centres = [...document.querySelectorAll(selector)].map((node) => {
				const box = node.getBoundingClientRect()
				return { x: box.left + box.width / 2, y: box.top + box.height / 2 }
			})
			return centres.sort((a, b) => Math.hypot(a.x - x, a.y - y) - Math.hypot(b.x - x, b.y - y))[0]
		},
		nodeSelector,
		near,
	)

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
	const figure = (value) => `${value.toFixed(2)} ms`
	const rows = await benchCanvas()
	console.table(
		rows.map(({ what, ours, reference, budget }) => ({
			what,
			ours: figure(ours),
			reference: figure(reference),
			budget: figure(budget),
			met: ours <= budget,
		})),
	)
}
