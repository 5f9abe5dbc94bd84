// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode, Layer } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { readBoardJsonFile, serializeBoardExport } from './boardJson'
import { loadBoardMedia } from './boardMedia'
import { boardToSvg } from './boardToSvg'

const node = (id: string, more: Partial<CanvasNode> = {}): CanvasNode => ({
	...{ id, type: 'note', label: id, x: 0, y: 0, width: 200, height: 100, layerId: '' },
	...more,
})
/**
 * An empty colour makes the drawing fall back to its default stroke.
 */
const edge = (sourceId: string, targetId: string, color = '') => ({ sourceId, targetId, color }) as CanvasEdge
/**
 * The only layer is invisible. An id that isn't listed here, such as `gone`, counts as hidden too,
 * while the empty `layerId` of `node` means no layer and is shown.
 */
const layers = [{ id: 'hidden', visible: false } as Layer]

const draw = (nodes: CanvasNode[], edges: CanvasEdge[] = []) =>
	new DOMParser().parseFromString(boardToSvg(nodes, edges, layers) ?? '', 'image/svg+xml').documentElement
const attributes = (element: Element | null, ...names: string[]) => names.map((name) => element?.getAttribute(name))

test('the drawing holds every box, hidden ones too, with a margin', () => {
	expect(boardToSvg([], [], [])).toBeUndefined()
	// With margins, the one node needs 380 × 280, which is raised to the smallest paper of 800 ×
	// 600.
	expect(attributes(draw([node('a')]), 'viewBox', 'width', 'height')).toEqual(['-60 -60 800 600', '800', '600'])
	// `b` isn't drawn, but its box still counts: it ends at 1000 and 500, and 180 of margins gives
	// 1180 × 680.
	const wide = draw([node('a'), node('b', { x: 800, y: 400, layerId: 'hidden' })])
	expect(attributes(wide, 'viewBox', 'width', 'height')).toEqual(['-60 -60 1180 680', '1180', '680'])
})

test('only what is shown is drawn, at its absolute place', () => {
	const nodes = [
		node('frame', { type: 'frame', x: 100, y: 100, color: '#abcdef' }),
		node('child', { parentId: 'frame', x: 10, y: 20, description: 'abc' }),
		node('secret', { layerId: 'hidden' }),
		node('stray', { layerId: 'gone' }),
	]
	// Only the first edge has both ends on show. The second ends at a hidden node, the third at an
	// id that no node has.
	const svg = draw(nodes, [edge('frame', 'child'), edge('frame', 'secret'), edge('child', 'gone')])
	expect([...svg.querySelectorAll('#nodes > g')].map((drawn) => drawn.getAttribute('transform'))).toEqual([
		'translate(100, 100)',
		'translate(110, 120)',
	])
	// The dots follow every description, even one as short as this.
	expect([...svg.querySelectorAll('text')].map((text) => text.textContent)).toEqual(['frame', 'child', 'abc...'])
	expect(svg.querySelectorAll('line')).toHaveLength(1)
	// Edges here run between the centres of the boxes, not their sides: the frame's is 100 + 200 /
	// 2 = 200, and the child's is 110 + 100 = 210.
	expect(attributes(svg.querySelector('line'), 'x1', 'y1', 'x2', 'y2', 'stroke')).toEqual([
		...['200', '150', '210', '170'],
		'#64748b',
	])
})

test('groups and frames lie below what they hold, whenever they were made', () => {
	// The nodes are listed from the inside out, so drawing them in list order would fail.
	const nodes = [
		node('picture', { type: 'image', parentId: 'group', x: 16, y: 16 }),
		node('group', { type: 'group', parentId: 'frame', x: 40, y: 68 }),
		node('frame', { type: 'frame' }),
	]
	expect([...draw(nodes).querySelectorAll('.title')].map((name) => name.textContent)).toEqual([
		...['frame', 'group', 'picture'],
	])
})

test('texts stand in their nodes as far as there is room, in lines that fit', () => {
	// Replaces the measuring of texts. Each letter is half as wide as it is high.
	const measureText = (text: string) => ({ width: text.length * 50 })
	vi.stubGlobal(
		'OffscreenCanvas',
		class {
			getContext = () => ({ measureText })
		},
	)
	const text = '# Night\nThe **last** train leaves at dusk, 没有人挥手 and nobody waves.'
	// The padding leaves 152 - 32 = 120, which is 10 font sizes of 12 or 20 letters. In height, 68
	// / 18 leaves three lines. "The last train leaves" has 21 letters, so it breaks before the
	// last word, and the third line breaks between two Chinese characters.
	const svg = draw([node('a', { type: 'prompt', data: { text }, width: 152, description: text })])
	expect([...svg.querySelectorAll('tspan')].map((line) => line.textContent!.trim())).toEqual([
		...['Night', 'The last train', 'leaves at dusk, 没有人挥…'],
	])
	// The node has a description too, but its text takes that place.
	expect(svg.querySelector('.desc')).toBeNull()
})

test('pictures are asked for as sharp as a drawing can be that is twice as large', async () => {
	const asked: string[] = []
	vi.stubGlobal(
		'Image',
		class extends EventTarget {
			set src(url: string) {
				asked.push(url)
				// The error comes at once, inside the setter, so it is only noticed if the
				// listener was added before `src` was set.
				this.dispatchEvent(new Event('error'))
			}
		},
	)
	answerPages({})
	const imageUrl = 'vellora-asset://asset/cat.png'
	await loadBoardMedia([node('a', { type: 'image', width: 300, data: { imageUrl } })])
	// A width of 300 calls for 600 pixels, and `thumbnailUrl` turns that into a request for 800.
	expect(asked).toEqual([`${imageUrl}?w=800`])
})

test('no text of a board becomes markup', () => {
	// The last character isn't allowed in XML even when escaped, so the expected texts below lack
	// it.
	const nasty = '"/><script>&\u0001'
	const more = { color: nasty, label: nasty, description: nasty }
	const svg = draw([node('a', more), node('b')], [edge('a', 'b', nasty)])
	expect(svg.querySelector('script, parsererror')).toBeNull()
	expect(svg.querySelector('.title')?.textContent).toBe('"/><script>&')
	expect(attributes(svg.querySelector('line'), 'stroke')).toEqual(['"/><script>&'])
})

test('an exported board can be read back; files of another form are refused', async () => {
	const read = (text: string) => readBoardJsonFile(new Blob([text]))
	expect(await read(serializeBoardExport([node('a')], [], layers))).toMatchObject({
		...{ version: '1.0.0', nodes: [node('a')], edges: [], layers },
		timestamp: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
	})
	// These stand for a missing list, a list of the wrong type, and valid JSON that isn't an
	// object.
	for (const text of ['{"nodes":[]}', '{"nodes":[],"edges":{}}', 'null'])
		await expect(read(text)).rejects.toThrow('Invalid project JSON structure')
	// Broken JSON fails earlier, in `JSON.parse`, and its error is passed on as it is.
	await expect(read('{')).rejects.toThrow(SyntaxError)
})
