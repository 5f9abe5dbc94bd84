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

/** The board that the editor shows for a stored document. Damaged or missing parts are repaired. */
export const openBoard = (doc: unknown, lastActiveLayerId?: string): ReceivedBoard =>
	receiveBoard(normalizeCanvasDoc(doc), lastActiveLayerId)

/** The board as the editor shows it. A board without layers gets the default layer. */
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
 * These types keep all stored data, because their schema drops some that is still needed: the tab, scene and scope that
 * a script node shows, and the state of a composite's job.
 */
const KEEPS_ALL_DATA = new Set(['script', 'video_composite'])

function normalizeStoredNode(node: CanvasNode): CanvasNode {
	const normalized = normalizeNode(node)
	return KEEPS_ALL_DATA.has(node.type) ? { ...normalized, data: { ...node.data, ...normalized.data } } : normalized
}
