import type { Board, CanvasEdge, CanvasNode, Layer } from './board'
import { assignUnknownLayers, DEFAULT_LAYERS } from './layers'

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i
const GENERATED_TYPES = new Set(['image', 'video', 'audio'])
const RESULT_KEYS = ['imageUrl', 'assetUrl', 'assetUrls', 'videoUrl', 'fileIds', 'jobId']

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** The records of a list. Anything else is left out, because it would keep the board of a damaged file from opening. */
const recordsOf = <T>(value: unknown): T[] => (Array.isArray(value) ? value.filter(isRecord) : []) as T[]

/** Repairs a stored document for the editor, whatever it holds. */
export function normalizeCanvasDoc(doc: unknown): Board {
	const stored = isRecord(doc) ? doc : {}
	const nodes = recordsOf<CanvasNode>(stored.nodes)
	const edges = recordsOf<CanvasEdge>(stored.edges)
	const layers = recordsOf<Layer>(stored.layers)
	const isWhole = Array.isArray(stored.nodes) && Array.isArray(stored.edges) && layers.length > 0
	if (!isWhole) return { nodes, edges, layers: DEFAULT_LAYERS.map((layer) => ({ ...layer })) }

	return { ...stored, nodes: resetStaleJobs(assignUnknownLayers(nodes, layers)), edges, layers }
}

/** Clears `RESULT_KEYS` in nodes whose job had no UUID as its id, because the files of such jobs no longer exist. */
function resetStaleJobs(nodes: readonly CanvasNode[]): CanvasNode[] {
	return nodes.map((node) => {
		const { status, jobId } = node.data ?? {}
		const isStale = status === 'completed' && typeof jobId === 'string' && jobId !== '' && !UUID.test(jobId)
		if (!isStale || !GENERATED_TYPES.has(node.type)) return node
		const data = Object.fromEntries(Object.entries(node.data ?? {}).filter(([key]) => !RESULT_KEYS.includes(key)))
		return { ...node, data: { ...data, status: 'idle' } }
	})
}
