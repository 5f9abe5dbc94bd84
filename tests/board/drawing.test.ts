/*
 * Checks what the board puts on the screen: which nodes and edges get elements, how they look at
 * different zooms, and how the camera answers to wheel, tools, clicks and focus. `testBoard`
 * builds a board from short descriptions and returns the means to move the pointer, read the
 * camera and list the calls the board has made. State is changed from within through `testPage`,
 * and `settled` is awaited before a result that needs time is read. The window measures 1200 by
 * 800, and a node without a size is 200 by 100, on which most coordinates here depend.
 */
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { LAYER, openTestBoard, testBoard } from './testBoard'

openTestBoard()

// The window ends at x = 1200. `near` begins 240 px beyond it and is still drawn, `far` 260 px
// beyond it and isn't. `left` and `right` are both out of view, yet the line between them crosses
// it; the edge from `far` to `farther` lies wholly to the right.
test('only what is near the view gets an element, with what is selected and edges that cross the view', async () => {
	const board = await testBoard({
		nodes: {
			near: [1200 + 240, 0],
			far: [1200 + 260, 0],
			left: [-900, 300],
			right: [2000, 300],
			farther: [5000, 0],
		},
		edges: [
			{ sourceId: 'left', targetId: 'right' },
			{ sourceId: 'far', targetId: 'farther' },
		],
	})
	expect(await board.isDrawn('near')).toBe(true)
	expect(await board.isDrawn('far')).toBe(false)
	expect(
		await board.page.$$eval('[data-edge-id]', (edges) => edges.map((edge) => edge.getAttribute('data-edge-id'))),
	).toEqual(['edge0'])
	// Selection outweighs distance: `farther` gets its element though it is thousands of pixels
	// away.
	await board.page.evaluate(() => testPage.setSelectedNodeIds(['farther']))
	await board.settled()
	expect(await board.isDrawn('farther')).toBe(true)
})

test('what a zoom brings into view is outlined until it is drawn', async () => {
	// Eight columns and seven rows. The last node lies at 2800, 1800, which zoom 0.5 brings to
	// 1400, 900, a little outside the window but close enough to be drawn.
	const places = Array.from({ length: 56 }, (_, index) => [(index % 8) * 400, Math.floor(index / 8) * 300] as const)
	const board = await testBoard({ nodes: Object.fromEntries(places.map(([x, y], index) => [`n${index}`, [x, y]])) })
	const isGapSeen = await board.page.evaluate(async (count) => {
		testPage.setCamera({ x: 0, y: 0, zoom: 0.5 })
		// Looks once per frame. The count comes first, so the outlines may vanish in the very
		// frame that completes the nodes; if they vanish earlier, there was a gap.
		do {
			await new Promise(requestAnimationFrame)
			if (document.querySelectorAll('.node').length === count) return false
		} while (document.querySelector('.raster:not([hidden])'))
		return true
	}, places.length)
	expect(isGapSeen).toBe(false)
})

// Each limit is tested from both sides: 0.4 still shows the body and 0.2 still shows the card,
// while a hundredth less gives the next simpler form.
test.each([
	{ zoom: 0.4, shows: 'body' },
	{ zoom: 0.39, shows: 'card' },
	{ zoom: 0.2, shows: 'card' },
	{ zoom: 0.19, shows: 'picture' },
])('at zoom $zoom a node is drawn as a $shows', async ({ zoom, shows }) => {
	const board = await testBoard({
		nodes: {
			a: [100, 100],
			group: { at: [900, 100, 400, 300], type: 'group' },
			inside: { at: [20, 20], parentId: 'group' },
		},
		view: { x: 0, y: 0, zoom },
	})
	const isThere = async (selector: string) => (await board.page.$(selector)) !== null
	expect(await isThere('[data-node-id=a] .node-card')).toBe(shows === 'body')
	expect(await isThere('[data-node-id=a] .node-summary')).toBe(shows === 'card')
	// At the lowest level the node is painted on a canvas, recognized by the start of its
	// signature. A child of a group then loses its own element, but the group keeps one.
	expect(await isThere('canvas[data-content-signature^="a|a|"]')).toBe(shows === 'picture')
	expect(await board.isDrawn('inside')).toBe(shows !== 'picture')
	expect(await board.isDrawn('group')).toBe(true)
})

test.each([0.39, 0.19])('at zoom %s a dot tells what has failed and what is at work', async (zoom) => {
	const board = await testBoard({
		nodes: {
			failed: { at: [500, 500, 1000, 1000], data: { status: 'failed' } },
			ordered: { at: [2000, 500, 1000, 1000], data: { status: 'active' } },
			written: [500, 2000, 1000, 1000],
			made: { at: [2000, 2000, 1000, 1000], data: { status: 'completed' } },
		},
		view: { x: 0, y: 0, zoom },
	})
	// `written` has no status in its data. It counts as at work merely because the view lists it,
	// and must look the same as `ordered`, whose status is active.
	await board.page.evaluate(() => testPage.useView.setState({ workingNodeIds: new Set(['written']) }))
	await board.settled()
	const picture = sharp(await board.page.screenshot()).removeAlpha()
	const cornerOf = async (x: number, y: number) => {
		// The pixel lies 3 px inside the top right corner of a node that is 1000 wide. For x =
		// 500, y = 500 at zoom 0.39 that is 585 - 3 = 582 from the left and 195 + 3 = 198 from the
		// top.
		const at = { left: Math.round((x + 1000) * zoom) - 3, top: Math.round(y * zoom) + 3, width: 1, height: 1 }
		// `extract` changes the pipeline it is called on, so each reading works on a clone.
		// Without alpha the buffer holds three bytes: red, green and blue.
		return [...(await picture.clone().extract(at).raw().toBuffer())]
	}
	const [red, working] = [await cornerOf(500, 500), await cornerOf(2000, 500)]
	expect(red[0]! - Math.max(red[1]!, red[2]!)).toBeGreaterThan(100)
	expect(working[2]! - working[1]!).toBeGreaterThan(100)
	expect(await cornerOf(500, 2000)).toEqual(working)
	// A finished node has no dot, so its corner is as light as the card.
	expect(Math.min(...(await cornerOf(2000, 2000)))).toBeGreaterThan(200)
})

test.each([1, 0.5, 0.4, 0.3, 0.2])('at zoom %s names can be read, and none lies on another', async (zoom) => {
	// `at` gives the place relative to the parent; the size is the same for both children.
	const child = (at: number[], parentId: string) => ({ at: [...at, 300, 180], parentId, type: 'image', name: 'Rain' })
	const board = await testBoard({
		nodes: {
			above: { at: [0, 0, 300, 180], type: 'image', name: 'Rain' },
			group: { at: [0, 260, 640, 220], type: 'group', label: 'Act one' },
			first: child([16, 16], 'group'),
			frame: { at: [0, 520, 640, 280], type: 'frame', label: 'Act two' },
			second: child([24, 68], 'frame'),
		},
		view: { x: 10, y: 40, zoom },
	} as never)
	// Names are drawn by different elements depending on zoom and type. Counting five makes sure
	// that none was dropped to avoid a collision.
	const names = await board.page.$$eval('.node-name, .node-summary-name, .group-label, .frame-header', (found) =>
		found.map((name) => {
			const { top, bottom } = name.getBoundingClientRect()
			// The rectangle includes the zoom, but the computed font size doesn't, hence the
			// multiplication below. At zoom 0.2 a name needs a font size of at least 54 to reach
			// 10.8 px.
			return { top, bottom, size: Number.parseFloat(getComputedStyle(name).fontSize) }
		}),
	)
	expect(names).toHaveLength(5)
	names.sort((a, b) => a.top - b.top)
	for (const [index, { top, size }] of names.entries()) {
		expect(size * zoom).toBeGreaterThanOrEqual(10.8)
		// Names are compared from top to bottom with 1 px of tolerance. The first has no
		// predecessor and is measured against the top of the window.
		expect(top).toBeGreaterThanOrEqual((names[index - 1]?.bottom ?? 0) - 1)
	}
})

test('a drawn selection leaves nothing of its edge on the board', async () => {
	const board = await testBoard({ nodes: {}, view: { x: 147.57, y: 55.88, zoom: 0.46 } })
	// The board is empty, so any difference between the two pictures must come from the selection.
	// They are compared byte by byte, after the pointer has left and the board has settled.
	const empty = await board.page.screenshot()
	await board.page.keyboard.down('Shift')
	await board.press({ x: 60, y: 120 }).moveBy(1000, 600).release()
	await board.page.keyboard.up('Shift')
	await board.moveTo({ x: 0, y: 0 })
	await board.settled()
	expect(Buffer.compare(await board.page.screenshot(), empty)).toBe(0)
})

test('a node that is painted far out can still be picked up, and brought near by a click', async () => {
	const board = await testBoard({ nodes: { a: [1000, 1000, 400, 300] }, view: { x: 0, y: 0, zoom: 0.15 } })
	// At zoom 0.15 the node covers 150 to 210 by 150 to 195 px, so the press hits it. A move of 30
	// px on the screen is 30 / 0.15 = 200 on the board, which takes x from 1000 to 1200.
	await board.press({ x: 180, y: 170 }).moveBy(30, 0).release()
	expect(await board.at('a')).toEqual([1200, 1000])
	await board.click({ x: 700, y: 600 })
	// The node now covers 180 to 240 px, so this click lands in its middle.
	await board.click({ x: 210, y: 170 })
	await expect.poll(async () => (await board.camera()).zoom).toBe(1.25)
})

test('the wheel zooms with the pan tool, about the cursor, and leaves lists their own scrolling', async () => {
	const board = await testBoard({
		nodes: { list: { at: [9000, 9000], type: 'list' } },
		view: { x: -8500, y: -8700, zoom: 1 },
	})
	await board.wheel('list', -100)
	expect((await board.camera()).zoom).toBe(1)

	await board.page.evaluate(() => testPage.setToolMode('pan'))
	const before = await board.screen('list')
	// The list takes the first turn for itself. The second one zooms, and by a single step from 1
	// to 0.9.
	await board.wheel('list', 200)
	expect((await board.camera()).zoom).toBe(1)
	await board.wheel('list', 200)
	expect((await board.camera()).zoom).toBe(0.9)
	const after = await board.screen('list')
	// The pointer rests on the list, so a zoom about the cursor leaves the list's place on the
	// screen unchanged but for rounding.
	expect(Math.hypot(after.x - before.x, after.y - before.y)).toBeLessThan(0.5)
})

test('the wheel scrolls a list also where an edge runs across it', async () => {
	const board = await testBoard({
		nodes: { a: [100, 300], list: { at: [500, 300], type: 'list' }, b: [900, 300] },
		edges: [{ sourceId: 'a', targetId: 'b' }],
	})
	// The edge runs at y = 350 from 300 to 900 and thus through the middle of the list, where the
	// wheel is turned.
	await board.wheel('list', 20)
	expect(await board.page.$eval('[style*="overflow: auto"]', ({ scrollTop }) => scrollTop)).toBe(20)
})

test('a trackpad zooms in small steps that add up, and never jumps', async () => {
	const board = await testBoard({ nodes: { a: [500, 300] }, tool: 'pan' })
	await board.moveTo('a')
	// A hundred units of wheel travel make one step: 50 events of 2 give 0.9. The 60 events of -6
	// add up to 360 units, or 3.6 steps of 1.1, and bring the zoom to about 1.27. Rounding single
	// events to whole steps would miss both values.
	for (let step = 0; step < 50; step++) await board.page.mouse.wheel({ deltaY: 2 })
	expect((await board.camera()).zoom).toBe(0.9)
	for (let step = 0; step < 60; step++) await board.page.mouse.wheel({ deltaY: -6 })
	expect((await board.camera()).zoom).toBeCloseTo(0.9 * 1.1 ** 3.6, 1)
})

test('leaving the pan tool keeps the middle of the window where it is', async () => {
	const board = await testBoard({
		nodes: { a: [6000 - 100, 4000 - 50] },
		view: { x: 0, y: 0, zoom: 0.1 },
		tool: 'pan',
	})
	await board.page.evaluate(() => testPage.setToolMode('select'))
	await board.settled()
	expect(await board.screen('a')).toEqual({ x: 600, y: 400 })
	expect((await board.camera()).zoom).toBe(1)
})

test.each(['Night rain', '夜雨中的信使走向城市的大门'])(
	'the label of an edge is as wide as its text: %s',
	async (label) => {
		const board = await testBoard({
			nodes: { a: [100, 300], b: [900, 300] },
			edges: [{ sourceId: 'a', targetId: 'b', label }],
		})
		const spare = await board.page.$eval('.edge-label', (pill) => {
			// A range over the content measures the text alone, so the difference is the room
			// around it. It must be equal for narrow and wide scripts, or the label would be cut
			// off or too loose.
			const text = document.createRange()
			text.selectNodeContents(pill)
			return pill.getBoundingClientRect().width - text.getBoundingClientRect().width
		})
		expect(Math.round(spare)).toBe(22)
	},
)

test('a body that throws is isolated, and can be tried again', async () => {
	const board = await testBoard({ nodes: { bad: { at: [100, 100, 300, 140], type: 'broken' }, good: [500, 100] } })
	const text = () => board.page.$eval('[data-node-id=bad]', (node) => node.textContent)
	expect(await text()).toContain('Plugin body crashed and was isolated')
	expect(await board.isDrawn('good')).toBe(true)
	// The change of data comes first, so that Retry has something else to draw than what failed.
	await board.page.evaluate(() => testPage.updateNode('bad', { data: { text: 'Mended' } }))
	await board.page.locator('::-p-text(Retry)').click()
	await board.settled()
	expect(await text()).toContain('Mended')
})

// Spaces around a name are trimmed, and a name of nothing but spaces is reported as an update
// without a name. `toEqual` treats an undefined property like a missing one.
test.each([
	{ typed: '  Opening  ', key: 'Enter', gives: [['onUpdateNode', 'a', { name: 'Opening' }]] },
	{ typed: 'Opening', key: 'Escape', gives: [] },
	{ typed: '   ', key: 'Enter', gives: [['onUpdateNode', 'a', {}]] },
] as const)('a name typed as "$typed" and left with $key', async ({ typed, key, gives }) => {
	const board = await testBoard({ nodes: { a: { at: [500, 300], name: 'Old' } } })
	await board.click('[data-node-id=a] .node-name')
	await board.page.keyboard.type(typed)
	await board.page.keyboard.press(key)
	// Takes the focus elsewhere after the key. This must neither report the name a second time
	// after Enter nor save it after Escape.
	await board.click({ x: 60, y: 700 })
	expect(await board.calls()).toEqual(gives)
})

test('a collapsed frame hides what it holds and its edges; a collapsed group keeps those that lead out', async () => {
	// Both boards differ in the type of the box alone. One edge leads from the hidden node to the
	// outside, the other to the box itself, so a group has just the first left to show.
	const held = (type: string) => ({
		nodes: {
			box: { at: [100, 100, 400, 300] as [number, number, number, number], type, collapsed: true },
			inside: { at: [20, 40] as [number, number], parentId: 'box' },
			outside: [700, 100] as [number, number],
		},
		edges: [
			{ sourceId: 'inside', targetId: 'outside' },
			{ sourceId: 'inside', targetId: 'box' },
		],
		layers: [LAYER],
	})
	const edges = (board: Awaited<ReturnType<typeof testBoard>>) =>
		board.page.$$eval('[data-edge-id]', (all) => all.length)
	const frame = await testBoard(held('frame'))
	expect(await frame.isDrawn('inside')).toBe(false)
	expect(await edges(frame)).toBe(0)
	const group = await testBoard(held('group'))
	expect(await group.isDrawn('inside')).toBe(false)
	expect(await edges(group)).toBe(1)
	// The node at the start of the edge isn't drawn, so the line has to begin at the right side of
	// the collapsed box. The camera is at its origin with zoom 1, which makes path coordinates and
	// window coordinates comparable.
	const start = await group.page.$eval('.edge-line', (path) => (path as SVGPathElement).getPointAtLength(0).x)
	const strip = await group.page.$eval('[data-node-id=box]', (box) => box.getBoundingClientRect().right)
	expect(Math.abs(start - strip)).toBeLessThan(5)
})

test('the Tab key reaches nodes outside the view by moving the view, not by scrolling the canvas', async () => {
	// `far` begins 100 px beyond the window. That is near enough for it to have an element,
	// without which Tab couldn't reach it.
	const board = await testBoard({
		nodes: { near: { at: [100, 100], name: 'Near' }, far: { at: [1300, 100], name: 'Far' } },
	})
	const farName = '[data-node-id="far"] .node-name'
	await board.page.focus('[data-node-id="near"] .node-name')
	await board.page.keyboard.press('Tab')
	expect(await board.page.$eval(farName, (name) => name === document.activeElement)).toBe(true)
	// At exactly -100 the node would still begin at the window's edge; below that, some of it is
	// in view.
	expect((await board.camera()).x).toBeLessThan(-100)
	// A browser scrolls a focused element into view by itself. That would shift the surface
	// without the camera knowing, and pointer positions would no longer match the board.
	expect(await board.page.$eval('.canvas-surface', (surface) => surface.scrollLeft)).toBe(0)
})
