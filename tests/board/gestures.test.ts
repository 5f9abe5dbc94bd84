/*
 * Plays out what hands do on the board with mouse, touch and keys, and compares the document, the
 * camera and the reported calls with what should come of it. `press` starts a gesture at a node, a
 * selector or a point; moves are added, and `release` ends it while `hold` leaves the button down
 * so that the state in between can be read. A plain click also brings the view onto a node, so
 * many tests select with a short drag, which leaves the camera alone. Coordinates assume a window
 * of 1200 by 800, nodes of 200 by 100 where no size is given, and a camera at 0, 0 with zoom 1
 * unless a `view` is passed.
 */
import { expect, test } from 'vitest'
import { LAYER, openTestBoard, testBoard } from './testBoard'

openTestBoard()

test('a dragged node moves on the screen at once, and in the document when it is let go', async () => {
	const board = await testBoard({
		nodes: { a: { at: [100, 100], type: 'counted' }, b: [600, 300] },
		edges: [{ sourceId: 'a', targetId: 'b' }],
	})
	const renders = await board.bodyRenders()
	// Keeps just the start of the path. It is the middle of the right side of `a`: 100 + 200 and
	// 100 + 50.
	const line = () => board.page.$eval('.edge-line', (path) => path.getAttribute('d')?.split(' C ')[0])
	expect(await line()).toBe('M 300 150')

	const edge = { x: 110, y: 195 } // A point of the node beside its text field.
	await board.press(edge).moveBy(120, 40).hold()
	expect(await board.screen('a')).toEqual({ x: 320, y: 190 })
	expect(await line()).toBe('M 420 190')
	// While the button is down, the screen runs ahead of the document: the node is seen at its new
	// place, but its stored position is the old one.
	expect(await board.at('a')).toEqual([100, 100])

	await board.page.mouse.up()
	await board.settled()
	expect(await board.at('a')).toEqual([220, 140])
	// The order matters to whoever handles these calls: first the new position, then the end of
	// the drag. The `null` says that the node has not gone into a frame.
	expect(await board.calls()).toEqual([
		['onUpdateNodePosition', 'a', 220, 140],
		['onNodeDragEnd', 'a', null],
	])
	// Moving a node must not render its body again, as that would make dragging slow for heavy
	// bodies.
	expect(await board.bodyRenders()).toBe(renders)
})

test.each(['begins to write', 'goes on writing'])('who clicks on an edge above a text field %s', async (what) => {
	// The edge runs at y = 270 + 50 = 320, across the text field of `a`, so the click at 600, 320
	// meets the line first.
	const board = await testBoard({
		nodes: { left: [100, 270], a: { at: [500, 300], type: 'counted' }, right: [900, 270] },
		edges: [{ sourceId: 'left', targetId: 'right' }],
	})
	if (what === 'goes on writing') await board.page.focus('textarea')
	// Leaves a mark if the field loses the focus even for a moment. The final selector rejects
	// that mark, so giving the focus back afterwards isn't enough.
	await board.page.$eval('textarea', (field) =>
		field.addEventListener('blur', () => field.setAttribute('data-left', '')),
	)
	await board.moveTo({ x: 600, y: 380 })
	await board.click({ x: 600, y: 320 })
	expect(await board.page.$('textarea:focus:not([data-left])')).not.toBeNull()
})

test('the view stays where it is when a node takes another shape under the hand', async () => {
	const board = await testBoard({ nodes: { a: [500, 300] } })
	const before = await board.camera()
	await board.press('a').hold()
	// The button is still down here. A view that followed the new height would pull the node away
	// from the pointer.
	await board.page.evaluate(() => testPage.updateNode('a', { height: 320 }))
	await board.settled()
	expect(await board.camera()).toEqual(before)
	await board.page.mouse.up()
})

test('Escape puts a dragged node back', async () => {
	const board = await testBoard({ nodes: { a: [100, 100], b: [600, 300] }, edges: [{ sourceId: 'a', targetId: 'b' }] })
	await board.press('a').moveBy(90, 90).hold()
	await board.page.keyboard.press('Escape')
	// The release after Escape must not count as a drop: node and line are back, nothing was
	// reported, and the selection made by the press remains.
	await board.page.mouse.up()
	expect(await board.screen('a')).toEqual({ x: 200, y: 150 })
	expect(await board.page.$eval('.edge-line', (path) => path.getAttribute('d'))).toMatch(/^M 300 150 /)
	expect(await board.calls()).toEqual([])
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['a'] })
})

test('a node on a locked layer stays, and a click still selects and focuses it', async () => {
	const board = await testBoard({ nodes: { a: [100, 100] }, layers: [{ ...LAYER, locked: true }] })
	await board.press('a').moveBy(50, 50).hold()
	// Checked before the release, since a drag on a locked node must not even select it.
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: [] })
	await board.page.mouse.up()
	expect(await board.at('a')).toEqual([100, 100])
	await board.click('a')
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['a'] })
})

// 15 px is where a click turns into a drag: up to 14 px the view still goes to the node.
test.each([
	{ moved: 14, zooms: true },
	{ moved: 15, zooms: false },
])('a click that strayed $moved px brings the view onto the node: $zooms', async ({ moved, zooms }) => {
	const board = await testBoard({ nodes: { a: [500, 300] } })
	await board.press('a').moveBy(moved, 0).release()
	// The comparison with 1 is made first, and its result is then compared with `wanted`.
	await board.page.waitForFunction((wanted) => testPage.useCamera.getState().zoom > 1 === wanted, {}, zooms)
})

test('a click on a node’s name opens it also when the hand trembles', async () => {
	const board = await testBoard({ nodes: { a: { at: [500, 300], name: 'Opening' } } })
	await board.press('[data-node-id=a] .node-name').moveBy(6, 0).release()
	await board.page.waitForSelector('[data-node-id=a] .inline-editor')
})

test('a click on the empty canvas keeps the first name that is typed for a node, but not after Escape', async () => {
	const board = await testBoard({ nodes: { a: [500, 300] } })
	// Waits for the focus in the editor, or the first letters would go to the canvas.
	const nameIt = async (name: string) => {
		await board.click('a')
		await board.click('[data-node-id=a] .node-name')
		await board.page.waitForSelector('[data-node-id=a] .inline-editor:focus')
		await board.page.keyboard.type(name)
	}
	const named = async () => (await board.canvas()).nodes[0]?.name
	await nameIt('Draft')
	await board.page.keyboard.press('Escape')
	await board.click({ x: 60, y: 60 })
	expect(await named()).toBeUndefined()
	// The same node is named again on the same board, so the Escape before must not have left
	// anything behind that discards this name.
	await nameIt('Opening')
	await board.click({ x: 60, y: 60 })
	expect(await named()).toBe('Opening')
})

// `a` starts at 150, 100 and the frame at 440, 40. Moved by 400, the node lies at 550, 100, which
// is 110, 60 within the frame. A collapsed frame ignores the place of the drop and puts the
// newcomer below what it holds: `inside` ends at 60 + 100 = 160, and a gap of 24 gives y = 184.
test.each([
	{ drop: 'over a frame', by: [400, 0], gives: { parentId: 'frame', x: 110, y: 60 } },
	{ drop: 'over a node in the frame', by: [620, 0], gives: null },
	{
		drop: 'on the header of a collapsed frame',
		by: [400, -110],
		frame: { collapsed: true },
		gives: { parentId: 'frame', x: 24, y: 184 },
	},
	{
		drop: 'with the pointer on the header of a collapsed frame',
		grip: { x: 170, y: 110 },
		by: [400, -55],
		frame: { collapsed: true },
		gives: { parentId: 'frame', x: 24, y: 184 },
	},
	{ drop: 'under the header of a collapsed frame', by: [400, 0], frame: { collapsed: true }, gives: null },
	{ drop: 'over a frame on a hidden layer', by: [400, 0], frame: { layerId: 'hidden' }, gives: null },
] as const)('a node dropped $drop', async ({ grip = 'a', by: [x, y], frame, gives }) => {
	const board = await testBoard({
		nodes: {
			frame: { at: [440, 40, 600, 400], type: 'frame', ...frame },
			inside: { at: [300, 60], parentId: 'frame' },
			a: [150, 100],
		},
		layers: [LAYER, { ...LAYER, id: 'hidden', visible: false }],
	})
	await board.press(grip).moveBy(x, y).release()
	// The last argument names the new parent and the place within it, or is `null` if the drop
	// changes no parent.
	expect((await board.calls()).at(-1)).toEqual(['onNodeDragEnd', 'a', gives])
})

test('a frame grows under a node that is dragged in it, and lets go of one that is dragged out', async () => {
	const board = await testBoard({
		nodes: { frame: { at: [300, 200, 300, 200], type: 'frame' }, a: { at: [20, 50], parentId: 'frame' } },
	})
	const width = () => board.page.$eval('[data-node-id=frame]', (frame) => (frame as HTMLElement).offsetWidth)
	await board.press('a').moveBy(200, 0).hold()
	// Read from the element during the drag. The node now begins at 20 + 200 = 220 within the
	// frame and ends at 420, and the frame keeps 24 px beyond that: 444.
	expect(await width()).toBe(444)
	await board.page.mouse.up()
	await board.press('a').moveBy(-480, 0).release()
	// Outside the frame the position counts from the board again: 300 + 220 - 480 = 40 and 200 +
	// 50 = 250.
	expect(await board.canvas()).toMatchObject({ nodes: [{ id: 'frame' }, { x: 40, y: 250 }] })
	// Leaves open whether the property is gone or empty, as long as it doesn't name the frame.
	expect((await board.canvas()).nodes[1]).not.toHaveProperty('parentId', 'frame')
})

// A press on empty canvas becomes a pan from 4 px on. The pan then includes those first pixels
// instead of starting from the threshold.
test.each([
	{ moved: 3, pans: 0 },
	{ moved: 4, pans: 4 },
])('empty canvas pressed and moved by $moved px deselects and pans by $pans', async ({ moved, pans }) => {
	const board = await testBoard({ nodes: { a: [100, 100] } })
	// Selects by a drag, because a click would also move the camera that is measured below.
	await board.press('a').moveBy(20, 0).release()
	await board.press({ x: 700, y: 500 }).moveBy(moved, 0).release()
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: [] })
	expect((await board.camera()).x).toBe(pans)
})

test('Shift draws a marquee, also when it is pressed late; it takes what it overlaps, not what it touches', async () => {
	const board = await testBoard({
		nodes: {
			group: { at: [100, 100, 300, 300], type: 'group' },
			inside: { at: [20, 20, 100, 50], parentId: 'group' },
			touched: [500, 100],
			hidden: { at: [100, 100], layerId: 'hidden' },
		},
		layers: [LAYER, { ...LAYER, id: 'hidden', visible: false }],
	})
	// The press begins without Shift, and the key comes before the pointer moves. The marquee then
	// spans 110 to 500 by 110 to 300: it cuts into the group, covers its child, and shares just
	// its right border with `touched`. `hidden` lies within it but on an invisible layer.
	await board.press({ x: 500, y: 300 }).hold()
	await board.page.keyboard.down('Shift')
	await board.page.mouse.move(110, 110, { steps: 4 })
	await board.page.mouse.up()
	await board.page.keyboard.up('Shift')
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['group', 'inside'] })
})

test('while a selection is drawn, the view stays where it is, also when a node takes another size', async () => {
	const board = await testBoard({ nodes: { a: [100, 100], b: [600, 100] } })
	await board.page.keyboard.down('Shift')
	await board.press({ x: 60, y: 60 }).hold()
	await board.page.mouse.move(200, 250, { steps: 3 })
	await board.settled()
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['a'] })
	// Changes a node that the unfinished marquee has already selected. If the view were fitted to
	// it now, the start of the marquee would no longer match the pointer, and `b` could be missed.
	await board.page.evaluate(() => testPage.updateNode('a', { width: 320, height: 180 }))
	await board.settled()
	await board.page.mouse.move(700, 250, { steps: 3 })
	await board.page.mouse.up()
	await board.page.keyboard.up('Shift')
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['a', 'b'] })
	expect(await board.camera()).toEqual({ x: 0, y: 0, zoom: 1 })
})

test('a double-click belongs to what its first click hit, wherever that brings the view', async () => {
	const board = await testBoard({
		nodes: {
			group: { at: [800, 560, 300, 200], type: 'group', label: 'Act one' },
			inside: { at: [20, 20, 100, 50], parentId: 'group' },
			barred: { at: [100, 660, 400, 120], type: 'barred' },
			frame: { at: [40, 60, 400, 300], type: 'frame' },
			wide: { at: [300, 100, 900, 100], parentId: 'frame' },
		},
	})
	for (const kind of ['group', 'frame']) {
		// The first click moves the view, so the second lands on the same point of the window but
		// possibly on something else. The label must open for editing nevertheless.
		await board.doubleClick(`[data-${kind}-label]`)
		await board.page.waitForSelector(`[data-${kind}-label] .inline-editor`)
		await board.page.keyboard.type('Act two')
		await board.page.keyboard.press('Enter')
		expect((await board.canvas()).nodes.find(({ type }) => type === kind)).toMatchObject({ label: 'Act two' })
		// Each round needs the camera at its origin again, since the double-click has moved it.
		await board.page.evaluate(() => testPage.setCamera({ x: 0, y: 0, zoom: 1 }))
		await board.settled()
	}

	await board.doubleClick({ x: 300, y: 720 })
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['barred'] })
	// The first click selects the node and brings up its bars, one of which may come to lie under
	// the pointer. The second click must not press it.
	expect((await board.calls()).map(([name]) => name)).not.toContain('onBarClick')

	await board.page.evaluate(() => testPage.setCamera({ x: 0, y: 0, zoom: 1 }))
	await board.settled()
	await board.doubleClick({ x: 60, y: 340 })
	// The frame begins at 40 and its child `wide` reaches to 40 + 300 + 900 = 1240, together 1200.
	// The view leaves 1152 px of the window's width for what it shows, and 1152 / 1200 = 0.96.
	await expect.poll(async () => (await board.camera()).zoom).toBe(0.96)
	expect(await board.page.$('[role=menu]')).toBeNull()
})

test('a drag soon after a click is no double-click', async () => {
	const board = await testBoard({ nodes: {} })
	await board.click({ x: 600, y: 400 })
	// `clickCount: 2` makes the browser regard this press as the second of a double-click. The
	// move of 80 px still has to pan the view and must not open a menu.
	await board.page.mouse.down({ clickCount: 2 })
	await board.page.mouse.move(680, 400, { steps: 4 })
	await board.page.mouse.up({ clickCount: 2 })
	await board.settled()
	expect((await board.camera()).x).toBe(80)
	expect(await board.page.$('[role=menu]')).toBeNull()
})

test('a drag that begins on an edge belongs to what lies under it; a click selects the edge, except over a node', async () => {
	const board = await testBoard({
		nodes: {
			...{ a: [100, 300], crossed: [340, 300, 60], under: [500, 300], b: [900, 300] },
			frame: { at: [720, 250, 160, 200], type: 'frame' },
		},
		edges: [{ sourceId: 'a', targetId: 'b' }],
	})
	// The line runs at y = 350, so this press hits it above `under`, and the node moves as if the
	// line weren't there.
	await board.press({ x: 600, y: 350 }).moveBy(0, 150).release()
	expect(await board.at('under')).toEqual([500, 450])
	// Between `crossed`, which ends at 400, and `under`, which begins at 500, there is nothing
	// below the line, so the drag pans. It must not select the edge.
	await board.press({ x: 420, y: 350 }).moveBy(-50, 0).release()
	expect((await board.camera()).x).toBe(-50)
	expect(await board.canvas()).not.toHaveProperty('selectedEdgeId')
	// After the pan, 750 on the screen is 800 on the board, within the frame. A frame lets the
	// edge have the click; an ordinary node such as `crossed`, at 370 on the board below, takes
	// it.
	await board.click({ x: 750, y: 350 })
	expect(await board.canvas()).toMatchObject({ selectedEdgeId: 'edge0', selectedNodeIds: [] })
	await board.click({ x: 320, y: 350 })
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['crossed'] })
	expect(await board.canvas()).not.toHaveProperty('selectedEdgeId')
})

test('a connection dragged from a port to another node becomes an edge, or says why not', async () => {
	const board = await testBoard({
		nodes: {
			a: [100, 100],
			b: [500, 100],
			start: { at: [500, 400], type: 'start' },
			end: { at: [100, 400], type: 'end' },
		},
	})
	const port = (id: string, side: string) => `[data-node-id=${id}] [data-port=${side}]`
	await board.press(port('a', 'right')).moveTo(port('b', 'left')).hold()
	// Counted while the button is down, as the marks show where the connection could be dropped.
	// `start` can't be among these targets, since it refuses incoming edges.
	expect(await board.page.$$eval('[data-connect=ready]', (ports) => ports.length)).toBe(2 + 1)
	await board.page.mouse.up()
	// Drawn backwards, from an input to the node that is the source. The reported edge is the same
	// as before, so direction follows the sides of the ports and not the movement. The drop on
	// empty canvas after it reports nothing.
	await board.press(port('b', 'left')).moveTo('a').release()
	await board.press(port('a', 'right')).moveTo({ x: 400, y: 700 }).release()
	const edge = ['onAddEdge', 'a', 'b', 'right', 'left']
	expect(await board.calls()).toEqual([edge, edge])

	await board.press(port('a', 'right')).moveTo(port('start', 'right')).release()
	const banner = () => board.page.$eval('.canvas-banners', (element) => element.textContent)
	expect(await banner()).toContain('[start] (Start node) does not allow incoming connections')
	expect(await board.calls()).toHaveLength(2)

	// The same port that refused a connection from `a` is ready now, because here `start` would be
	// the source.
	await board.press(port('end', 'left')).moveTo(port('start', 'right')).hold()
	expect(await board.page.$eval(port('start', 'right'), (start) => start.getAttribute('data-connect'))).toBe('ready')
	await board.page.mouse.up()
	expect((await board.calls()).at(-1)).toEqual(['onAddEdge', 'start', 'end', 'right', 'left'])
})

// Starting from 200 by 100, the free resize stops at a width of 80 instead of going below zero.
// Pictures keep the proportions they have at the time, here 2 to 1 and not the 16:9 of their data:
// 200 + 120 = 320 gives a height of 160, whatever the vertical movement. The grid grows by 6 to
// 206, hence 103.
test.each([
	{ what: 'freely', data: {}, by: [-300, 30], size: { width: 80, height: 130 } },
	{ what: 'as a picture', data: { aspectRatio: '16:9' }, by: [120, -90], size: { width: 320, height: 160 } },
	{
		what: 'as a grid of pictures',
		data: { aspectRatio: '16:9', expanded: true, fileIds: ['1', '2', '3', '4'], imageUrl: 'data:,' },
		by: [6, 0],
		size: { width: 206, height: 103 },
	},
])('a selected node is resized $what', async ({ data, by: [x, y], size }) => {
	const board = await testBoard({ nodes: { a: { at: [300, 200], data } } })
	// The handle belongs to a selected node, and this short drag selects it without zooming.
	await board.press('a').moveBy(20, 0).release()
	await board.press('.resize-handle').moveBy(x!, y!).release()
	expect((await board.canvas()).nodes[0]).toMatchObject({ ...size, data: { ...data, userSized: true } })
	expect((await board.calls()).at(-1)).toEqual(['onUpdateNode', 'a', { data: { ...data, userSized: true } }])
})

test('Escape during a resize gives the node and the frame around it their sizes back', async () => {
	const board = await testBoard({
		nodes: { frame: { at: [100, 100, 400, 300], type: 'frame' }, a: { at: [50, 50], parentId: 'frame' } },
	})
	await board.press('a').moveBy(20, 0).release()
	await board.press('[data-node-id=a] .resize-handle').moveBy(300, 200).hold()
	// The drag has put `a` at 50 + 20 = 70 in the frame. Widened by 300 it ends at 570, and with
	// the margin of 24 the frame needs 594.
	expect((await board.canvas()).nodes).toMatchObject([{ width: 594 }, { width: 500 }])
	await board.page.keyboard.press('Escape')
	await board.page.mouse.up()
	expect((await board.canvas()).nodes).toMatchObject([
		{ width: 400, height: 300 },
		{ width: 200, height: 100 },
	])
})

test('references are picked by clicks anywhere on them until Escape; the next one deselects', async () => {
	const board = await testBoard({
		nodes: { target: [100, 100], a: [500, 100], b: { at: [500, 400], type: 'counted' } },
	})
	await board.press('target').moveBy(20, 0).release()
	// Switches the board to picking references for `target` without going through the interface.
	await board.page.evaluate(() => testPage.useView.setState({ refTargetId: 'target' }))
	await board.click('a')
	await board.click('[data-node-id=b] textarea')
	// The click in the text field counted as a pick, so the field must not have taken the focus.
	expect(await board.page.$('textarea:focus')).toBeNull()
	const picked = [
		['onAddEdge', 'a', 'target'],
		['onAddEdge', 'b', 'target'],
	]
	// Leaves out the first two calls, which came from the drag that selected `target`. In each
	// pick the clicked node is the source and `target` the receiver.
	expect((await board.calls()).slice(2)).toEqual(picked)
	await board.page.keyboard.press('Escape')
	await board.click('a')
	expect((await board.calls()).slice(2)).toEqual(picked)
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['a'] })
	await board.page.keyboard.press('Escape')
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: [] })
	expect(await board.page.$('.node:focus')).toBeNull()
})

test('while a reference is picked, drags move the view; only a click on empty canvas ends it', async () => {
	const board = await testBoard({ nodes: { target: [100, 100], far: [1150, 100] } })
	await board.press('target').moveBy(20, 0).release()
	await board.page.evaluate(() => testPage.useView.setState({ refTargetId: 'target' }))
	await board.press({ x: 900, y: 500 }).moveBy(-100, 0).release()
	await board.press('target', 'middle').moveBy(-50, 0).release()
	await board.press('target').moveBy(-50, 0).release()
	// The three drags add up: 100 on empty canvas, 50 with the middle button and 50 on the target
	// itself, which stays in place on the board. This also brings `far` from 1150 to 950, where it
	// can be clicked.
	expect((await board.camera()).x).toBe(-200)
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['target'] })
	await board.click('far')
	expect((await board.calls()).at(-1)).toEqual(['onAddEdge', 'far', 'target'])
	await board.click({ x: 600, y: 500 })
	// The click on empty canvas before this has ended the picking, so `far` is now simply
	// selected.
	await board.click('far')
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['far'] })
})

test('text fields on the board keep their drags and their menu', async () => {
	const board = await testBoard({ nodes: { a: { at: [100, 100], type: 'counted' } } })
	await board.press('[data-node-id=a] textarea').moveBy(60, 0).release()
	expect(await board.at('a')).toEqual([100, 100])
	// In a text field the board must not show its own menu, which would replace the browser's with
	// its commands for text.
	await board.click('[data-node-id=a] textarea', { button: 'right' })
	expect(await board.page.$('[role=menu]')).toBeNull()
	await board.click({ x: 700, y: 600 }, { button: 'right' })
	await board.page.waitForSelector('[role=menu]')
	await board.page.keyboard.press('Escape')
})

test('the menu is about the node below it, also where a control has kept the press', async () => {
	const board = await testBoard({ nodes: { a: [100, 100] } })
	await board.page.$eval('[data-node-id=a]', (node) => {
		// Stops the press from bubbling up to the canvas. The menu therefore can't rely on an
		// earlier press having selected the node, and must find the node from its own event.
		node.addEventListener('pointerdown', (event) => event.stopPropagation())
	})
	await board.click('a', { button: 'right' })
	await board.page.waitForSelector('[role=menu]')
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['a'] })
	await board.page.keyboard.press('Escape')
})

test('on a Mac, Ctrl with a click opens the menu for all selected nodes, and letting go picks nothing from it', async () => {
	const board = await testBoard({ nodes: { a: [100, 100], b: [950, 500] } })
	await board.page.evaluate(() => {
		// An own property hides the one that `navigator` inherits. It has to be configurable, or
		// it couldn't be deleted again at the end.
		Object.defineProperty(navigator, 'platform', { value: 'MacIntel', configurable: true })
		testPage.setSelectedNodeIds(['a', 'b'])
	})
	await board.page.keyboard.down('Control')
	await board.press({ x: 1120, y: 550 }).hold()
	// Only browsers on a Mac report this event for a press of the left button.
	await board.page.$eval('[data-node-id=b]', (node) => {
		const place = { clientX: 1120, clientY: 550 }
		node.dispatchEvent(new MouseEvent('contextmenu', { ...place, bubbles: true, cancelable: true }))
	})
	// The menu has opened with an item right under the pointer, so the release that follows would
	// pick it if it counted as a click.
	await board.page.waitForSelector('[role=menuitem]:hover')
	await board.page.mouse.up()
	await board.page.keyboard.up('Control')
	expect(await board.calls()).toEqual([])
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['a', 'b'] })
	await board.page.keyboard.press('Escape')
	// Brings the inherited platform back, so that later tests don't run as on a Mac.
	await board.page.evaluate(() => Reflect.deleteProperty(navigator, 'platform'))
})

test('a right-click near the edge opens the menu under the pointer, and letting go picks nothing from it', async () => {
	const board = await testBoard({ nodes: {} })
	// At 1150 there are just 50 px left to the right edge, so the menu is moved inwards and comes
	// to lie under the pointer.
	await board.press({ x: 1150, y: 500 }, 'right').hold()
	await board.page.waitForSelector('[role=menuitem]:hover')
	await board.page.mouse.up({ button: 'right' })
	expect(await board.calls()).toEqual([])
	// A full click of its own does pick the item, which shows that merely the release of the
	// opening press is ignored.
	await board.page.mouse.click(1150, 500)
	expect(await board.calls()).toHaveLength(1)
})

test('one finger pans, two fingers zoom', async () => {
	const board = await testBoard({ nodes: { a: [100, 100] } })
	const { touchscreen } = board.page
	const first = await touchscreen.touchStart(600, 500)
	await first.move(650, 520)
	expect(await board.camera()).toEqual({ x: 50, y: 20, zoom: 1 })
	const second = await touchscreen.touchStart(750, 520)
	// Moves in steps of 1 px. The distance between the fingers grows from 100 to 200, which
	// doubles the zoom, while their middle shifts from 700 to 750.
	for (let x = 751; x <= 850; x++) await second.move(x, 520)
	await first.end()
	await second.end()
	// The point of the board between the fingers, at 650, 500, is still between them.
	expect(await board.camera()).toEqual({ x: 750 - 2 * 650, y: 520 - 2 * 500, zoom: 2 })
})

test('the toolbar of a group goes while that is dragged, stands by it after the next click, renames it and folds it', async () => {
	const board = await testBoard({ nodes: { group: { at: [300, 300, 400, 300], type: 'group', label: 'Act one' } } })
	await board.press('group').moveBy(20, 60).release()
	expect(await board.page.$('.node-toolbar')).toBeNull()
	await board.click('group')

	await board.page.locator('::-p-aria(Rename)').click()
	await board.page.keyboard.type('Act two')
	await board.page.keyboard.press('Enter')
	await board.page.locator('::-p-aria(Collapse)').click()
	// The button changes its name once the group is folded, so waiting for it makes sure that the
	// change has arrived.
	await board.page.locator('::-p-aria(Expand)').wait()
	expect((await board.canvas()).nodes[0]).toMatchObject({ label: 'Act two', collapsed: true })
	await board.settled()
	const [toolbar, group] = await Promise.all([board.screen('.node-toolbar'), board.screen('group')])
	// Compares the middles of both, since the folded group may have another width than before.
	expect(Math.abs(toolbar.x - group.x)).toBeLessThan(1)
})

// With room enough a bar is centred on its node, and the lower one begins 12 px under it: the node
// ends at 400 in the open and at 340 far out, giving 412 and 352. At the left edge centring would
// put both bars outside, so they stop 8 px from the border.
test.each([
	['in the open', { x: 0, y: 0, zoom: 1 }, { above: [450, 228], below: [280, 412] }],
	['far out', { x: 400, y: 300, zoom: 0.1 }, { above: [310, 278], below: [140, 352] }],
	['at the left edge', { x: -500, y: 0, zoom: 1 }, { above: [8, 228], below: [8, 412] }],
	['at the lower right', { x: 600, y: 380, zoom: 1 }, { above: [892, 536], below: [552, 588] }],
	['larger than the view', { x: -2500, y: -1300, zoom: 5 }, { above: [350, 16], below: [180, 588] }],
])('the bars of a node %s stand by it, inside the canvas', async (_where, view, places) => {
	const board = await testBoard({ nodes: { a: { at: [500, 300, 200, 100], type: 'barred' } }, view })
	await board.page.evaluate(() => testPage.setSelectedNodeIds(['a']))
	await board.settled()
	const corner = (bar: string) =>
		board.page.$eval(bar, (element) => {
			const { left, top } = element.getBoundingClientRect()
			return [left, top]
		})
	expect({ above: await corner('.above-node'), below: await corner('.below-node') }).toEqual(places)
})

test('search opens what a node is folded away in, and finds nothing on hidden layers', async () => {
	const board = await testBoard({
		nodes: {
			frame: { at: [100, 100, 400, 300], type: 'frame', collapsed: true },
			gate: { at: [20, 50], parentId: 'frame', name: 'City gate' },
			hidden: { at: [700, 100], name: 'City wall', layerId: 'hidden' },
		},
		layers: [LAYER, { ...LAYER, id: 'hidden', visible: false }],
	})
	await board.page.keyboard.down('Control')
	await board.page.keyboard.press('f')
	await board.page.keyboard.up('Control')
	await board.page.keyboard.type('city')
	await board.page.waitForSelector('[role=option]')
	// `city` occurs in two names, but the one on the hidden layer isn't offered.
	expect(await board.page.$$eval('[role=option]', (options) => options.length)).toBe(1)
	await board.page.keyboard.press('Enter')
	await board.page.waitForSelector('[data-node-id=gate]')
	// Choosing the result unfolds the frame, as otherwise the node would have no element to go to.
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['gate'], nodes: [{ collapsed: false }, {}, {}] })
})

test('Ctrl+F finds a node by its name and brings the view onto it; a focused node that grows is fitted anew', async () => {
	const board = await testBoard({ nodes: { a: [100, 100], far: { at: [9000, 5000], name: 'City gate' } } })
	await board.page.keyboard.down('Control')
	await board.page.keyboard.press('f')
	await board.page.keyboard.up('Control')
	await board.page.keyboard.type('gate')
	// On macOS, Escape cancels a word that is still being composed. The page gets this event then.
	await board.page.evaluate(() => {
		// An Escape that belongs to the composition must not close the search, or the Enter below
		// would have nothing to choose.
		const press = new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true, cancelable: true })
		document.activeElement?.dispatchEvent(press)
	})
	await board.page.keyboard.press('Enter')
	// Rounds the position because the camera may hold fractions. 600 is the middle of the window.
	const view = async () => ({ zoom: (await board.camera()).zoom, x: Math.round((await board.screen('far')).x) })
	await expect.poll(view).toEqual({ zoom: 1.25, x: 600 })
	expect(await board.canvas()).toMatchObject({ selectedNodeIds: ['far'] })

	await board.page.evaluate(() => testPage.updateNode('far', { width: 1152 }))
	// The view leaves 1152 px of the 1200 for a node. At this width it just fits at zoom 1, so the
	// view has to come back from 1.25.
	await expect.poll(view).toEqual({ zoom: 1, x: 600 })
})
