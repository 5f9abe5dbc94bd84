import { execFile } from 'node:child_process'
import { copyFile, mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { promisify } from 'node:util'
import puppeteer from 'puppeteer-core'
import sharp from 'sharp'
import { build, preview } from 'vite'
import { asForUsers } from './build.mjs'
import { root } from './setup.mjs'

const MEDIA_BOARD = '300 pictures, 40 films, 40 sounds, 10 models'
/** The boards that are measured, each with the query that makes the page `renderer/bench` draw it. */
const BOARDS = {
	'300 nodes': 'nodes=300',
	'2000 nodes': 'nodes=2000',
	'5000 nodes': 'nodes=5000',
	[MEDIA_BOARD]: 'media',
}
const AT_REST = 'rest after zooming'
/** The board that is also measured while an agent's long answer arrives beside it. */
const WITH_AGENT = '2000 nodes'
const ANSWERING = '&answering'
const PICTURES = 300
const OPENING_MS = 300
/** Frames under this limit always meet their budget. It is half of what a screen with 120 frames a second allows. */
const NEVER_LATE_MS = 4
/** The steps of each gesture. With fewer steps a single garbage collection could change the result. */
const STEPS = 60
const ROUNDS = 3
/** After this time without input the board has been drawn sharp again. */
const REST_MS = 200
/** Two measurements of the same thing can differ by this factor. */
const NOISE = 1.5
const CENTRE = { x: 800, y: 500 }
/** How far the wheel has to turn to change the zoom by a tenth. */
const WHEEL_DELTA = { ours: 100, reference: 76 }

/**
 * Measures how long boards take to open, and how long script, style and layout take in each frame while panning,
 * zooming and dragging. The results are milliseconds, those of frames at the 95th percentile.
 *
 * The same boards are drawn by `@xyflow/react` for comparison, once with only the visible nodes in the page and once
 * with all. A frame may take half as long as in the quicker of the two, or `NEVER_LATE_MS`. The frame after zooming may
 * take as long as in the slower one, because the user isn't moving anything then.
 */
export async function benchCanvas({
	executablePath = process.env.CHROMIUM_PATH ?? '/usr/bin/chromium',
	boards = BOARDS,
} = {}) {
	const outDir = await mkdtemp(join(tmpdir(), 'vellora-bench-'))
	const configFile = join(root, 'vite.config.ts')
	const input = join(root, 'renderer/bench/index.html')
	await asForUsers(() => build({ configFile, logLevel: 'error', build: { outDir, rollupOptions: { input } } }))
	await makeMedia(join(outDir, 'media'))
	const server = await preview({
		configFile,
		logLevel: 'error',
		build: { outDir },
		preview: { port: 0, host: '127.0.0.1' },
	})
	const browser = await puppeteer.launch({
		executablePath,
		defaultViewport: { width: 1600, height: 1000 },
		args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
	})
	try {
		const rows = []
		for (const [board, query] of Object.entries(boards)) {
			const address = `${server.resolvedUrls.local[0]}bench/index.html?${query}`
			const ours = await measureBoard(browser, address, '.node', WHEEL_DELTA.ours)
			const drawn = `${address}&draw=reference`
			const reference = await measureBoard(browser, drawn, '.react-flow__node', WHEEL_DELTA.reference)
			const whole = await measureBoard(browser, `${drawn}&whole`, '.react-flow__node', WHEEL_DELTA.reference, 1)
			const compare = (measured, beside = '') => {
				for (const [what, ours] of Object.entries(measured)) {
					const budgets = { open: OPENING_MS, [AT_REST]: Math.max(reference[what], whole[what]) }
					const budget = budgets[what] ?? Math.max(NEVER_LATE_MS, Math.min(reference[what], whole[what]) / 2)
					const references = { reference: reference[what], wholeReference: whole[what] }
					rows.push({ what: `${what}, ${board}${beside}`, ours, ...references, budget })
				}
			}
			compare(ours)
			if (board !== WITH_AGENT) continue
			const { open, ...gestures } = await measureBoard(browser, address + ANSWERING, '.node', WHEEL_DELTA.ours)
			compare(gestures, ', while an agent answers')
		}
		const page = `${server.resolvedUrls.local[0]}bench/index.html`
		// Scrolls down and up again, because the small folder is soon at its end.
		const toAndFro = (step) => (step % 20 < 10 ? 100 : -100)
		const folderOf = (files) => measureScrolling(browser, `${page}?files=${files}`, toAndFro)
		const small = await folderOf(60)
		rows.push({
			what: 'scroll a folder of 5000 files, beside one of 60',
			ours: await folderOf(5000),
			reference: small,
			wholeReference: small,
			budget: small * NOISE,
		})
		const few = await measurePalette(browser, `${page}?nodes=300`)
		rows.push({
			what: 'open the palette on 5000 nodes, beside 300',
			ours: await measurePalette(browser, `${page}?nodes=5000`),
			reference: few,
			wholeReference: few,
			budget: few * 2,
		})
		const panning = rows.find(({ what }) => what === `pan, ${MEDIA_BOARD}`)
		if (panning) {
			const { reference, wholeReference } = panning
			const ours = await measureScrolling(browser, `${page}?shots=300`, () => 100)
			const what = 'scroll 300 shots with pictures, beside panning'
			rows.push({ what, ours, reference, wholeReference, budget: Math.max(reference, wholeReference) * NOISE })
		}
		return rows
	} finally {
		await browser.close()
		await server.close()
		await rm(outDir, { recursive: true, force: true })
	}
}

/** Writes the media of the boards. The pictures are as wide as the thumbnails that nodes show. */
async function makeMedia(folder) {
	await mkdir(folder)
	const size = { width: 320, height: 213 }
	const noise = (index) => ({ type: 'gaussian', mean: 60 + (index % 120), sigma: 40 })
	for (let index = 0; index < PICTURES; index++) {
		const picture = sharp({ create: { ...size, channels: 3, noise: noise(index) } })
		await picture
			.blur(4)
			.jpeg()
			.toFile(join(folder, `${index}.jpg`))
	}
	const film = ['-f', 'lavfi', '-i', 'testsrc2=size=1280x720:duration=2', '-pix_fmt', 'yuv420p']
	await promisify(execFile)('ffmpeg', [...film, join(folder, 'film.mp4')])
	const song = ['-f', 'lavfi', '-i', 'anoisesrc=duration=180', '-ac', '2']
	await promisify(execFile)('ffmpeg', [...song, join(folder, 'sound.mp3')])
	await copyFile(join(root, 'tests/app/models/card.gltf'), join(folder, 'card.gltf'))
}

/**
 * Measures each gesture on a newly opened board, `rounds` times. The reference with all nodes in the page opens so slowly
 * that it is measured only once.
 */
async function measureBoard(browser, address, nodeSelector, wheelDelta, rounds = ROUNDS) {
	const page = await browser.newPage()
	const opening = []
	const [panning, zooming, resting, dragging] = [[], [], [], []]
	const load = async () => {
		await page.goto(address)
		await page.waitForSelector(nodeSelector)
		await page.mouse.move(CENTRE.x, CENTRE.y)
		await sleep(300)
		opening.push(await page.evaluate(() => globalThis.openedInMs))
		if (address.endsWith(ANSWERING)) {
			// The code in the earlier messages is coloured first, which shouldn't be measured.
			await page.waitForSelector('[style*="--shiki-dark"]')
			await sleep(1000)
		}
		if (await page.evaluate(() => globalThis.openModel?.())) await page.waitForSelector(`${nodeSelector} canvas`)
	}
	const drag = async (from, toward) => {
		await page.mouse.move(from.x, from.y)
		await page.mouse.down()
		const frames = await busyFrames(page, (step) => page.mouse.move(from.x + toward.x * step, from.y + toward.y * step))
		await page.mouse.up()
		return frames
	}

	const percentile95 = (frames) => busiestOf(frames, rounds)
	for (let round = 0; round < rounds; round++) {
		await load()
		panning.push(...(await drag(await emptySpot(page, nodeSelector), { x: -11, y: -7 })))
		await load()
		zooming.push(...(await workDuring(page, () => turnWheel(page, wheelDelta))))
		await load()
		resting.push(Math.max(...(await workDuring(page, () => turnWheel(page, wheelDelta, RESTS_AFTER)))))
		await load()
		await page.evaluate(() => globalThis.useSelectTool?.())
		dragging.push(...(await drag(await spotOnNode(page, nodeSelector), { x: 4, y: 3 })))
	}
	await page.close()
	return {
		open: middle(opening),
		pan: percentile95(panning),
		zoom: percentile95(zooming),
		[AT_REST]: middle(resting),
		'drag one node': percentile95(dragging),
	}
}

async function measureScrolling(browser, address, deltaOf) {
	const page = await browser.newPage()
	const frames = []
	for (let round = 0; round < ROUNDS; round++) {
		await page.goto(address)
		await page.waitForSelector(':is(li, article) img')
		await page.mouse.move(CENTRE.x, CENTRE.y)
		await sleep(300)
		frames.push(...(await busyFrames(page, (step) => page.mouse.wheel({ deltaY: deltaOf(step) }))))
	}
	await page.close()
	return busiestOf(frames, ROUNDS)
}

/** The work of the page until the command palette is open: the median of several times. */
async function measurePalette(browser, address) {
	const page = await browser.newPage()
	await page.goto(address)
	await page.waitForSelector('.node')
	await sleep(300)
	const toggle = () => page.evaluate(() => globalThis.togglePalette())
	const openings = []
	for (let round = 0; round < ROUNDS * 3; round++) {
		const frames = await workDuring(page, async () => {
			await toggle()
			await page.waitForSelector('[role=option]')
		})
		openings.push(frames.reduce((sum, work) => sum + work, 0))
		await toggle()
		await sleep(REST_MS)
	}
	await page.close()
	return middle(openings)
}

/**
 * The time that only 5 of 100 steps exceed. The steps are counted and not the frames, because one of the two compared
 * boards also draws frames between the steps. These take hardly any time, so they would make that board look quicker.
 */
const busiestOf = (frames, rounds) => frames.sort((a, b) => b - a)[Math.floor(0.05 * STEPS * rounds)]

const middle = (figures) => figures.sort((a, b) => a - b)[Math.floor(figures.length / 2)]

/**
 * The wheel stops after these steps, at a zoom of 48 and of 31 %, where the board is drawn sharp again. Below 40 % the
 * nodes become cards that sum them up.
 */
const RESTS_AFTER = [7, 11]

/**
 * Zooms out, in and out again, one step a frame. The page itself sends the events, because on a busy computer puppeteer
 * would send them so slowly that the board is drawn sharp again between them.
 */
const turnWheel = (page, wheelDelta, restsAfter = []) =>
	page.evaluate(
		async (delta, { x, y }, steps, { restsAfter, restMs }) => {
			const place = { clientX: x, clientY: y, bubbles: true, cancelable: true, view: window }
			const target = document.elementFromPoint(x, y)
			for (let step = 1; step <= steps; step++) {
				const deltaY = step <= steps / 3 || step > (steps * 2) / 3 ? delta : -delta
				target.dispatchEvent(new WheelEvent('wheel', { ...place, deltaY }))
				await new Promise(requestAnimationFrame)
				if (restsAfter.includes(step)) await new Promise((resolve) => setTimeout(resolve, restMs))
			}
		},
		wheelDelta,
		CENTRE,
		STEPS,
		{ restsAfter, restMs: REST_MS },
	)

/** Sends one input a frame and returns how long the page worked in each frame. */
const busyFrames = (page, act) =>
	workDuring(page, async () => {
		// Each call ends with the page's next frame.
		for (let step = 1; step <= STEPS; step++) await act(step)
	})

/** How long the page worked in each frame, until it has drawn the board sharp again after the gesture. */
async function workDuring(page, gesture) {
	await page.tracing.start({
		categories: ['-*', 'devtools.timeline', 'disabled-by-default-devtools.timeline.frame'],
	})
	await gesture()
	await sleep(REST_MS)
	const { traceEvents } = JSON.parse(new TextDecoder().decode(await page.tracing.stop()))
	return workByFrame(traceEvents)
}

const WORK = new Set([
	'EventDispatch',
	'FunctionCall',
	'FireAnimationFrame',
	'TimerFire',
	'RunMicrotasks',
	'UpdateLayoutTree',
	'Layout',
])

/**
 * The milliseconds of script, style and layout in each frame that had any. Only time on the processor counts, so other
 * programs that run meanwhile hardly change the result.
 */
function workByFrame(events) {
	const frames = events.filter((event) => event.name === 'BeginMainThreadFrame').sort((a, b) => a.ts - b.ts)
	const { pid } = frames.at(-1)
	const starts = frames.filter((event) => event.pid === pid).map((event) => event.ts)
	const work = events.filter((event) => event.pid === pid && event.ph === 'X' && WORK.has(event.name))

	const durations = new Map()
	let frame = 0
	let workedUntil = 0
	for (const { ts, dur, tdur = dur } of work.sort((a, b) => a.ts - b.ts)) {
		while (starts[frame + 1] <= ts) frame++
		if (ts < workedUntil) continue
		workedUntil = ts + dur
		durations.set(frame, (durations.get(frame) ?? 0) + tdur / 1000)
	}
	return [...durations.values()]
}

/** A point near the middle of the window without a node or a wire. */
const emptySpot = (page, nodeSelector) =>
	page.evaluate((selector) => {
		for (let x = 800; x < 1600; x += 10) {
			const hit = document.elementFromPoint(x, 500)
			if (!hit.closest(selector) && !hit.closest('[data-edge-id], .react-flow__edge')) return { x, y: 500 }
		}
	}, nodeSelector)

/** A point on the node in the middle of the window. In the middle of a film is a button, which can't be dragged. */
const spotOnNode = (page, nodeSelector) =>
	page.evaluate(
		(selector, { x, y }) => {
			const spots = [...document.querySelectorAll(selector)].map((node) => {
				const box = node.getBoundingClientRect()
				return { x: box.left + box.width / 4, y: box.top + box.height / 4 }
			})
			return spots.sort((a, b) => Math.hypot(a.x - x, a.y - y) - Math.hypot(b.x - x, b.y - y))[0]
		},
		nodeSelector,
		CENTRE,
	)

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
	const figure = (value) => `${value.toFixed(2)} ms`
	const rows = await benchCanvas()
	console.table(
		rows.map(({ what, ours, reference, wholeReference, budget }) => ({
			what,
			ours: figure(ours),
			reference: figure(reference),
			'with all nodes': figure(wholeReference),
			budget: figure(budget),
			met: ours <= budget,
		})),
	)
}
