import { type Board, type CanvasNode, keepUnchangedLists } from '#shared'
import { historyStatus } from './historyStatus'

export const HISTORY_LIMIT = 50

export type HistoryState = Pick<Board, 'nodes' | 'edges' | 'layers'>

export interface CanvasHistory {
	/** Records the state after a change: as a step, or as more of the last one, if that is `of` the same. */
	pushState(state: HistoryState, of?: string): void
	/** Nothing more is part of the last step. */
	closeStep(): void
	/** Until the matching `endBatch`, only the last state pushed counts, as one step. Batches nest. */
	beginBatch(): void
	endBatch(): void
	/** The state one step back, or nothing. Records that are the same in `shown` keep that object. */
	undo(shown: HistoryState): HistoryState | undefined
	redo(shown: HistoryState): HistoryState | undefined
	/** Changes a node in every step that holds it. A node that the function gives back as it is stays as it is. */
	amendNode(id: string, change: (node: CanvasNode) => CanvasNode): void
	reset(state: HistoryState): void
	/** All that a step may bring back. */
	states(): HistoryState[]
}

const NOTHING: HistoryState = { nodes: [], edges: [], layers: [] }

/** The undo steps of the open canvas. Snapshots are copies of their own that share what did not change between them. */
export function createCanvasHistory(initial: HistoryState): CanvasHistory {
	let snapshots = [keepUnchangedLists(initial, NOTHING)]
	let current = 0
	let depth = 0
	let pending: HistoryState | undefined
	let openStep: string | undefined

	const moveTo = (index: number) => {
		current = index
		openStep = undefined
		historyStatus.set(current > 0, current < snapshots.length - 1)
	}
	const record = (state: HistoryState, of?: string) => {
		const isMore = of !== undefined && of === openStep
		const kept = snapshots.slice(0, isMore ? current : current + 1).slice(1 - HISTORY_LIMIT)
		snapshots = [...kept, keepUnchangedLists(state, snapshots[current]!)]
		moveTo(snapshots.length - 1)
		openStep = of
	}
	const step = (by: 1 | -1, shown: HistoryState) => {
		const target = snapshots[current + by]
		if (!target) return undefined
		moveTo(current + by)
		return keepUnchangedLists(target, shown)
	}

	moveTo(0)
	return {
		pushState(state, of) {
			if (depth > 0) pending = state
			else record(state, of)
		},
		closeStep() {
			openStep = undefined
		},
		beginBatch() {
			depth++
		},
		endBatch() {
			if (depth === 0 || --depth > 0 || !pending) return
			record(pending)
			pending = undefined
		},
		undo: (shown) => step(-1, shown),
		redo: (shown) => step(1, shown),
		amendNode(id, change) {
			const amend = (state: HistoryState) => ({
				...state,
				nodes: state.nodes.map((node) => (node.id === id ? change(node) : node)),
			})
			snapshots = snapshots.map(amend)
			if (pending) pending = amend(pending)
		},
		reset(state) {
			snapshots = [keepUnchangedLists(state, NOTHING)]
			depth = 0
			pending = undefined
			moveTo(0)
		},
		states: () => (pending ? [...snapshots, pending] : snapshots),
	}
}
