import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import puppeteer, { type MouseButton, type Page } from 'puppeteer-core'
import { build, preview } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { findChromium } from '../../main/shell/chromium'
import type { CanvasEdge, CanvasNode, Layer, Point, Viewport } from '../../packages/shared'
import type { TestPage } from './page'

declare global {
	var testPage: TestPage
}

const VIEW = { width: 1200, height: 800 }
export const LAYER: Layer = { id: 'layer', name: 'Layer', visible: true, locked: false, color: '#10b981' }

type Place = [x: number, y: number, width?: number, height?: number]
export type Scene = {
	/** The nodes by id, each as its place, or as a node with its place in `at`. */
	nodes: Record<string, Place | (Partial<CanvasNode> & { at: Place })>
	edges?: Partial<CanvasEdge>[]
	layers?: Layer[]
	view?: Viewport
	tool?: 'select' | 'pan' | 'connect'
}

let page: Page

/** Opens a browser for the tests of a file, with a page that only contains the canvas. */
export function openTestBoard(): void {
	let close: (() => Promise<unknown>) | undefined
	beforeAll(async () => {
		const outDir = mkdtempSync(join(tmpdir(), 'vellora-board-'))
		const config = { root: import.meta.dirname, configFile: false, logLevel: 'error', publicDir: false } as const
		await build({ ...config, plugins: [react(), tailwindcss()], build: { outDir, minify: false } })
		const server = await preview({ ...config, build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
		const browser = await puppeteer.launch({
			executablePath: findChromium(),
			defaultViewport: VIEW,
			args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
		})
		close = async () => {
			await browser.close()
			await server.close()
			rmSync(outDir, { recursive: true, force: true })
		}
		page = (await browser.pages())[0]!
		await page.goto(server.resolvedUrls!.local[0]!)
		await page.waitForSelector('[data-vellora-canvas-container]')
	}, 60_000)
	afterAll(() => close?.())
}

/** Shows a board, and returns functions that use it like a user and read what it shows. */
export async function testBoard({ nodes, edges = [], layers = [LAYER], view, tool = 'select' }: Scene) {
	const board = {
		nodes: Object.entries(nodes).map(([id, node]) => nodeFrom(id, node)),
		edges: edges.map((edge, index) => ({ ...EDGE, id: `edge${index}`, ...edge })),
		layers,
	}
	await page.mouse.move(0, 0)
	await page.evaluate(
		(scene, camera, toolMode) => {
			testPage.useView.setState(testPage.useView.getInitialState(), true)
			testPage.useCanvas.setState({ ...scene, toolMode, selectedNodeIds: [], selectedEdgeId: undefined })
			testPage.stopCamera()
			testPage.setCamera(camera)
			testPage.calls.length = 0
		},
		board,
		view ?? { x: 0, y: 0, zoom: 1 },
		tool,
	)
	await settled()
	return {
		press,
		click,
		doubleClick,
		moveTo,
		wheel,
		at,
		screen,
		calls,
		canvas,
		camera,
		isDrawn,
		settled,
		page,
		bodyRenders,
	}
}

const EDGE: CanvasEdge = {
	id: '',
	sourceId: '',
	targetId: '',
	label: '',
	color: '',
	animated: false,
	style: 'curved',
}

function nodeFrom(id: string, node: Scene['nodes'][string]): CanvasNode {
	const { at, ...more } = Array.isArray(node) ? { at: node } : node
	const [x, y, width = 200, height = 100] = at
	return { id, type: 'custom', label: id, x, y, width, height, layerId: LAYER.id, data: {}, ...more }
}

/** Waits until the canvas counts as resting, and until that has been drawn. */
const settled = (): Promise<void> =>
	page.evaluate(async () => {
		await new Promise((done) => setTimeout(done, 150))
		await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))
	})

const camera = () => page.evaluate(() => testPage.useCamera.getState())
const canvas = () => page.evaluate(() => testPage.useCanvas.getState())
const calls = () => page.evaluate(() => testPage.calls)
const bodyRenders = () => page.evaluate(() => testPage.bodyRenders())

/** The place of a node on the board. */
const at = (id: string) =>
	page.evaluate((wanted) => {
		const node = testPage.nodeById(wanted)
		return node && [node.x, node.y]
	}, id)

const isDrawn = async (id: string): Promise<boolean> => (await page.$(`[data-node-id="${id}"]`)) !== null

/** The id of a node, a selector, or a point in the window. Of an element its middle is used. */
export type Target = string | Point

/** The point in the window where the target is. */
async function screen(target: Target): Promise<Point> {
	if (typeof target !== 'string') return target
	const selector = /^[\w-]+$/.test(target) ? `[data-node-id="${target}"]` : target
	const box = await (await page.$(selector))?.boundingBox()
	if (!box) throw new Error(`Nothing is drawn for ${target}`)
	return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

const moveTo = async (target: Target): Promise<void> => {
	const { x, y } = await screen(target)
	await page.mouse.move(x, y)
}

async function click(target: Target, options: { button?: MouseButton; count?: number } = {}): Promise<void> {
	const { x, y } = await screen(target)
	await page.mouse.click(x, y, options)
}

/** Waits between the clicks like a user does. The first click may have started to move the view by then. */
async function doubleClick(target: Target): Promise<void> {
	const { x, y } = await screen(target)
	await page.mouse.click(x, y)
	await new Promise((done) => setTimeout(done, 150))
	await page.mouse.down({ clickCount: 2 })
	await page.mouse.up({ clickCount: 2 })
	await settled()
}

async function wheel(target: Target, deltaY: number): Promise<void> {
	await moveTo(target)
	await page.mouse.wheel({ deltaY })
	await settled()
}

/** Describes a gesture, such as `board.press('a').moveBy(120, 40).release()`. It starts with the last call. */
function press(target: Target, button: MouseButton = 'left') {
	const moves: ((from: Point) => Promise<Point>)[] = []
	const hold = async () => {
		let point = await screen(target)
		await page.mouse.move(point.x, point.y)
		await page.mouse.down({ button })
		for (const move of moves) {
			point = await move(point)
			await page.mouse.move(point.x, point.y, { steps: 3 })
		}
		await page.evaluate(() => new Promise((done) => requestAnimationFrame(done)))
	}
	const gesture = {
		moveBy(x: number, y: number) {
			moves.push(async (from) => ({ x: from.x + x, y: from.y + y }))
			return gesture
		},
		moveTo(other: Target) {
			moves.push(() => screen(other))
			return gesture
		},
		/** Does the gesture without releasing the button, so that the test can look at the board in the middle of it. */
		hold,
		async release() {
			await hold()
			await page.mouse.up({ button })
			await settled()
		},
	}
	return gesture
}
