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
/** What the page is asked for. */
const BOARDS = {
	'300 nodes': 'nodes=300',
	'2000 nodes': 'nodes=2000',
	'5000 nodes': 'nodes=5000',
	[MEDIA_BOARD]: 'media',
}
const AT_REST = 'rest after zooming'
/** The board beside which an agent's long answer streams in. */
const WITH_AGENT = '2000 nodes'
const ANSWERING = '&answering'
const PICTURES = 300
const OPENING_MS = 300
/** Half of what a screen of 120 frames a second leaves for each: none of these is ever late. */
const NEVER_LATE_MS = 4
/** A stroke of a hand; together they are enough that no single garbage collection decides a figure. */
const STEPS = 60
const ROUNDS = 3
/** Until the view rests and what that brings is drawn. */
const REST_MS = 200
/** Two runs of the same thing differ by as much. */
const NOISE = 1.5
const CENTRE = { x: 800, y: 500 }
/** What a tenth of zoom takes. */
const WHEEL_DELTA = { ours: 100, reference: 76 }

/**
 * Opens seeded boards and pans, zooms and drags on them. Answers milliseconds, ours beside those of the same board drawn
 * by `@xyflow/react`: until the board stands, then of script, style and layout a frame, at the 95th percentile. The
 * reference can draw what is visible or all nodes at once; we allow ourselves half of what its quicker way takes,
 * and in any case what no screen waits for. At rest, when no hand is kept waiting, it is what its slower way takes.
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
		// To and fro, as the small folder has an end.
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

/** Pictures as wide as the copies that nodes show, a film, a song and a model that moves. */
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

/** Each board is opened anew for every gesture. Where all nodes are drawn that takes so long that one round has to do. */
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
			// What was said before takes its colours first.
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

/** All the work until the palette stands open, in the middle of several times. */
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

/** At the 95th percentile of as many frames as there were steps: idle ones in between, which only one side has, don't count. */
const busiestOf = (frames, rounds) => frames.sort((a, b) => b - a)[Math.floor(0.05 * STEPS * rounds)]

const middle = (figures) => figures.sort((a, b) => a - b)[Math.floor(figures.length / 2)]

/** At 50 and 30 %, where names and details are drawn anew once the view rests. */
const RESTS_AFTER = [5, 7]

/**
 * Out, in and out again, a notch a frame. Sent from here they would come so slowly on a busy machine that the view rests
 * all the time.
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

/** Gives one input a frame and answers how long the page worked in each. */
const busyFrames = (page, act) =>
	workDuring(page, async () => {
		// The page answers an input with its next frame.
		for (let step = 1; step <= STEPS; step++) await act(step)
	})

/** How long the page worked in each frame of a gesture, and of the rest after it. */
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
 * Milliseconds of script, style and layout in each frame that had any. Events inside others count once. It is the time
 * that the processor spent on them, whatever else the machine was doing.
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

/** A point near the middle of the window that no node covers. */
const emptySpot = (page, nodeSelector) =>
	page.evaluate((selector) => {
		for (let x = 800; x < 1600; x += 10) {
			const hit = document.elementFromPoint(x, 500)
			if (!hit.closest(selector) && !hit.closest('[data-edge-id], .react-flow__edge')) return { x, y: 500 }
		}
	}, nodeSelector)

/** On the node in the middle, beside what a film has in its own middle: a button, which can't be dragged. */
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
