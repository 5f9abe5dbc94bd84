import {
	type AbsoluteRect,
	absoluteRects,
	boundsOf,
	type CanvasEdge,
	type CanvasNode,
	isContainer,
	type Layer,
	nodeDisplayName,
	type Point,
	portAnchor,
	type Rect,
} from '#shared'
import { linesInBox } from './linesInBox'

const MARGIN_BEFORE = 60
const MARGINS = 180
const MIN_WIDTH = 800
const MIN_HEIGHT = 600
const DESCRIPTION_LENGTH = 30
export const NODE_COLOR = '#1e293b'
const TEXT_TYPES = new Set(['prompt', 'note'])

const STYLE = `
  .bg { fill: #0f172a; }
  .edge { stroke-width: 2; fill: none; }
  .node-rect { rx: 12px; ry: 12px; stroke-width: 2; }
  .container { fill-opacity: 0.5; }
  .picture { clip-path: inset(0 round 12px); }
  .title { font: 600 14px system-ui, sans-serif; fill: #ffffff; }
  .text { font-family: system-ui, sans-serif; fill: #e2e8f0; }
  .desc { font: 11px system-ui, sans-serif; fill: #94a3b8; }
`

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }
/**
 * Escapes a text, and removes control characters that XML doesn't allow. One of them would make the whole drawing
 * unreadable.
 */
const escapeXml = (text: unknown): string =>
	String(text)
		// biome-ignore lint/suspicious/noControlCharactersInRegex: exactly these are meant
		.replace(/[\0-\x08\x0B\f\x0E-\x1F\uFFFE\uFFFF]/g, '')
		.replace(/[&<>"']/g, (character) => ENTITIES[character]!)

const element = (name: string, attributes: Record<string, unknown>, content = ''): string =>
	`<${name}${Object.entries(attributes)
		.map(([key, value]) => ` ${key}="${escapeXml(value)}"`)
		.join('')}>${content}</${name}>`

/** The board as an SVG, or `undefined` if it is empty. `media` holds the pictures of nodes, by their ids. */
export function boardToSvg(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	layers: readonly Layer[],
	media: ReadonlyMap<string, string> = new Map(),
): string | undefined {
	const boxes = absoluteRects(nodes)
	const board = boundsOf(boxes.values())
	if (!board) return undefined
	const { x, y, width, height } = paperOf(board)
	const shown = new Map([...boxes].filter(([, { node }]) => !node.layerId || isVisible(layers, node.layerId)))
	const drawnNodes = [...shown.values()].sort(containersFirst).map((box) => drawNode(box, media.get(box.node.id)))
	const drawnEdges = edges.flatMap((edge) => drawEdge(edge, shown.get(edge.sourceId), shown.get(edge.targetId)))
	const attributes = { xmlns: 'http://www.w3.org/2000/svg', viewBox: `${x} ${y} ${width} ${height}`, width, height }
	const parts = [
		element('style', {}, STYLE),
		element('rect', { class: 'bg', x, y, width, height }),
		element('g', { id: 'edges' }, `\n${drawnEdges.join('\n')}\n`),
		element('g', { id: 'nodes' }, `\n${drawnNodes.join('\n')}\n`),
	]
	return element('svg', attributes, `\n${parts.join('\n')}\n`)
}

const isVisible = (layers: readonly Layer[], id: string) => layers.some((layer) => layer.id === id && layer.visible)

/**
 * Sorts groups and frames first, so that they are drawn below the nodes in them. Outer containers already come before
 * inner ones.
 */
const containersFirst = (a: AbsoluteRect, b: AbsoluteRect) => Number(isContainer(b.node)) - Number(isContainer(a.node))

/** The paper: the board with a margin around it. */
function paperOf(board: Rect): Rect {
	return {
		x: board.x - MARGIN_BEFORE,
		y: board.y - MARGIN_BEFORE,
		width: Math.max(board.width + MARGINS, MIN_WIDTH),
		height: Math.max(board.height + MARGINS, MIN_HEIGHT),
	}
}

function drawEdge({ color }: CanvasEdge, source?: AbsoluteRect, target?: AbsoluteRect): string[] {
	if (!source || !target) return []
	const [from, to] = [portAnchor(source), portAnchor(target)]
	const line = { class: 'edge', x1: from.x, y1: from.y, x2: to.x, y2: to.y, stroke: color || '#64748b' }
	return [element('line', line)]
}

function drawNode({ x, y, width, height, node }: AbsoluteRect, picture?: string): string {
	// Edges are drawn below all nodes, so containers are see-through to show the edges inside them.
	const className = isContainer(node) ? 'node-rect container' : 'node-rect'
	const frame = { class: className, x: 0, y: 0, width, height, fill: NODE_COLOR, stroke: node.color || '#3b82f6' }
	const shown = picture ? element('image', { class: 'picture', href: picture, width, height }) : drawText(node)
	const name = element('text', { class: 'title', ...namePlace(node, shown) }, escapeXml(nodeDisplayName(node)))
	const content = element('rect', frame) + name + (shown ?? drawDescription(node))
	return element('g', { transform: `translate(${x}, ${y})` }, content)
}

/**
 * Places a name as on the board: above a node that shows a picture or text, and for a group higher still, above the
 * names of the nodes in it.
 */
function namePlace({ type }: CanvasNode, shown?: string): Point {
	if (type === 'group') return { x: 0, y: -14 }
	return shown ? { x: 0, y: -8 } : { x: 16, y: 32 }
}

function drawDescription({ description }: CanvasNode): string {
	if (!description) return ''
	const start = `${[...description].slice(0, DESCRIPTION_LENGTH).join('')}...`
	return element('text', { class: 'desc', x: 16, y: 52 }, escapeXml(start))
}

/** The text of a text node. `undefined` for nodes without one, which show the start of their description. */
function drawText({ type, data, width, height }: CanvasNode): string | undefined {
	if (!TEXT_TYPES.has(type) || typeof data?.text !== 'string' || !data.text.trim()) return undefined
	const fontSize = Number(data.fontSize) || 12
	const lines = linesInBox(data.text, fontSize, { width, height })
	const drawn = lines.map(({ line, ...place }) => element('tspan', place, escapeXml(line)))
	// The inner `<svg>` cuts off words that are wider than the node.
	return element('svg', { width, height }, element('text', { class: 'text', 'font-size': fontSize }, drawn.join('')))
}
