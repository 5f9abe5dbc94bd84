/*
 * Makes boards for the benchmark, laid out as a slightly uneven grid with random wires.
 * `seededBoard` draws the kind of each node, then hands the same generator to `boardOf`, which
 * goes on drawing from it for the offsets and the wires. The order of the draws is therefore part
 * of the result: one more call to `random` shifts what follows.
 */
import type { CanvasEdge, CanvasNode, Layer } from '#shared'

/** A simple random generator. The same seed gives the same board on every machine. */
export function seededRandom(seed: number): () => number {
	let state = seed
	return () => {
		state = (state + 0x6d2b79f5) | 0
		let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
		mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
		// `>>> 0` makes the number unsigned, so the result runs from 0 to just below 1.
		return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
	}
}

export interface SeededBoard {
	nodes: CanvasNode[]
	edges: CanvasEdge[]
	layers: Layer[]
}

const LAYERS: Layer[] = [{ id: 'layer-main', name: 'Main', visible: true, locked: false, color: '#94a3b8' }]
const GAP = { x: 100, y: 90 }

type Content = Pick<CanvasNode, 'type' | 'width' | 'height'> & Partial<CanvasNode>

/** Rows of nodes, a little out of line. Random wires connect some of the neighbours. */
export function boardOf(contents: Content[], random: () => number): SeededBoard {
	// 300 nodes give 15 columns, the root of 210 rounded up, and so 20 rows.
	const columns = Math.ceil(Math.sqrt(contents.length * 0.7))
	const jitter = () => Math.round((random() - 0.5) * 40)
	const nodes = contents.map(
		(content, index): CanvasNode => ({
			id: `n${index}`,
			label: `Scene ${index}`,
			x: (index % columns) * (content.width + GAP.x) + jitter(),
			y: Math.floor(index / columns) * (content.height + GAP.y) + jitter(),
			layerId: 'layer-main',
			icon: 'Box',
			data: {},
			...content,
		}),
	)
	// The candidates are the right and the lower neighbour. With 15 columns, node 14 gets no wire
	// to 15, which begins the next row; the same test leaves out wires down the first column.
	const edges = nodes.flatMap(({ id }, index): CanvasEdge[] =>
		[index + 1, index + columns]
			.filter((other) => other < nodes.length && other % columns > 0 && random() < 0.6)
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

const TYPES = ['process', 'decision', 'database', 'ai', 'custom']
const COLORS = ['#3b82f6', '#f59e0b', '#0ea5e9', '#a855f7', '#64748b']

export function seededBoard(count: number): SeededBoard {
	const random = seededRandom(count)
	const contents = Array.from({ length: count }, () => {
		const kind = Math.floor(random() * TYPES.length)
		const description = 'A courier walks toward the city'
		return { type: TYPES[kind]!, color: COLORS[kind], description, width: 200, height: 100 }
	})
	return boardOf(contents, random)
}
