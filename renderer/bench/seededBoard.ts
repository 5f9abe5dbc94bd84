import type { CanvasEdge, CanvasNode, Layer } from '#shared'

/** Small and good enough: the same seed gives the same board on every machine. */
function seededRandom(seed: number): () => number {
	let state = seed
	return () => {
		state = (state + 0x6d2b79f5) | 0
		let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
		mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
		return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
	}
}

const TYPES = ['process', 'decision', 'database', 'ai', 'custom']
const COLORS = ['#3b82f6', '#f59e0b', '#0ea5e9', '#a855f7', '#64748b']
const NODE = { width: 200, height: 100 }
const CELL = { width: 300, height: 190 }

const LAYERS: Layer[] = [{ id: 'layer-main', name: 'Main', visible: true, locked: false, color: '#94a3b8' }]

/** Rows of nodes, a little out of line, each wired to one or two of its neighbours. */
export function seededBoard(count: number): { nodes: CanvasNode[]; edges: CanvasEdge[]; layers: Layer[] } {
	const random = seededRandom(count)
	const columns = Math.ceil(Math.sqrt(count * 0.7))
	const jitter = () => Math.round((random() - 0.5) * 40)
	const nodes = Array.from({ length: count }, (_, index): CanvasNode => {
		const kind = Math.floor(random() * TYPES.length)
		return {
			id: `n${index}`,
			type: TYPES[kind]!,
			label: `Scene ${index}`,
			description: 'A courier walks toward the city',
			x: (index % columns) * CELL.width + jitter(),
			y: Math.floor(index / columns) * CELL.height + jitter(),
			...NODE,
			layerId: 'layer-main',
			color: COLORS[kind],
			icon: 'Box',
			data: {},
		}
	})
	const edges = nodes.flatMap(({ id }, index): CanvasEdge[] =>
		[index + 1, index + columns]
			.filter((other) => other < count && other % columns > 0 && random() < 0.6)
			.map((other) => ({
				id: `${id}-${other}`,
				sourceId: id,
				targetId: `n${other}`,
				label: '',
				color: '',
				animated: false,
				style: 'curved',
			})),
	)
	return { nodes, edges, layers: LAYERS }
}
