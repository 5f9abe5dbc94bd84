import {
	assignUnknownLayers,
	type Board,
	type CanvasNode,
	DEFAULT_LAYERS,
	normalizeCanvasDoc,
	pickActiveLayer,
} from '#shared'
import { normalizeNode } from './normalizeNode'

export type ReceivedBoard = Required<Pick<Board, 'nodes' | 'edges' | 'layers' | 'activeLayerId'>>

/** What the editor shows of a stored document, whatever that holds. */
export const openBoard = (doc: unknown, lastActiveLayerId?: string): ReceivedBoard =>
	receiveBoard(normalizeCanvasDoc(doc), lastActiveLayerId)

/** What the editor shows of a board that another window saved. One without layers gets the usual one. */
export function receiveBoard(board: Board, lastActiveLayerId?: string): ReceivedBoard {
	const { edges } = board
	const layers = board.layers.length > 0 ? board.layers : DEFAULT_LAYERS.map((layer) => ({ ...layer }))
	return {
		// Nodes on a layer that doesn't exist would be invisible.
		nodes: assignUnknownLayers(board.nodes, layers).map(normalizeStoredNode),
		edges,
		layers,
		activeLayerId: pickActiveLayer(board.activeLayerId ?? lastActiveLayerId, layers),
	}
}

/**
 * Types whose schema drops keys that are written for them: the tab, scene and scope that a script node shows, and how the
 * film of a composite stands.
 */
const KEEPS_ALL_DATA = new Set(['script', 'video_composite'])

function normalizeStoredNode(node: CanvasNode): CanvasNode {
	const normalized = normalizeNode(node)
	return KEEPS_ALL_DATA.has(node.type) ? { ...normalized, data: { ...node.data, ...normalized.data } } : normalized
}
