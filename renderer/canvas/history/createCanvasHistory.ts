import { type Board, type CanvasEdge, type CanvasNode, keepUnchangedLists, pickLayerForNodes } from '#shared'
import type { FollowUp } from '../store'
import { historyStatus } from './historyStatus'

export const HISTORY_LIMIT = 50

export type HistoryState = Pick<Board, 'nodes' | 'edges' | 'layers'>

/** An undo step that changes something outside the board, such as its storyboard. */
export interface SideChange {
	undo(): void
	redo(): void
	/** All data that `undo` and `redo` may restore. Files that are named there aren't deleted as unused. */
	held(): unknown
}

export interface CanvasHistory {
	/** Makes the state an undo step if it has changed. Successive changes with the same `of` are one step. */
	pushState(state: HistoryState, of?: string): void
	/** Adds an undo step that doesn't change the board. */
	pushSideChange(change: SideChange): void
	/** What `undo` (`last`) and `redo` (`next`) would run now, if that is a side change. */
	sideChanges(): { last?: SideChange; next?: SideChange }
	/** Removes the steps of this side change, or of all side changes if none is given. */
	dropSideChanges(change?: SideChange): void
	/** Ends the last step, so that the next `pushState` starts a new one even if its `of` is the same. */
	closeStep(): void
	/** Until the matching `endBatch`, only the last state pushed counts, as one step. Batches nest. */
	beginBatch(): void
	endBatch(): void
	/**
	 * Goes one step back and returns its state, or `undefined` if there is no step before. Records that are the same in
	 * `shown`, the board on the screen, keep their objects.
	 */
	undo(shown: HistoryState): HistoryState | undefined
	redo(shown: HistoryState): HistoryState | undefined
	/** Changes a node in every step that contains it, so that undo doesn't take the change back. */
	amendNode(id: string, change: (node: CanvasNode) => CanvasNode): void
	/**
	 * Adds a node to every step, and the wire that leads to it to the steps that hold the node at its other end. There both
	 * nodes lie on the same layer.
	 */
	amendWith(node: CanvasNode, wire: CanvasEdge): void
	reset(state: HistoryState): void
	/** Identifies the current step, so that `isFollowed` can tell later whether another step has followed. */
	lastStep(): object
	isFollowed(step: object): boolean
	/** All data that undo and redo may restore. */
	held(): unknown[]
}

interface Step {
	state: HistoryState
	/**
	 * The state as it was before `amendNode` or `amendWith`. `stateOf` needs it to update the nodes that depend on the
	 * changed one, and then removes it.
	 */
	unamended?: HistoryState
	/** What this step has changed outside the board. `undefined` for a step that has changed the board. */
	sideChange?: SideChange
}

const NOTHING: HistoryState = { nodes: [], edges: [], layers: [] }

const hasSameLists = (a: HistoryState, b: HistoryState): boolean =>
	a.nodes === b.nodes && a.edges === b.edges && a.layers === b.layers

/**
 * The undo steps of the open canvas. Each step is a copy of the board that shares unchanged records with the step
 * before.
 */
export function createCanvasHistory(initial: HistoryState, followUp: FollowUp = ({ nodes }) => nodes): CanvasHistory {
	let steps: Step[] = [{ state: keepUnchangedLists(initial, NOTHING) }]
	let current = 0
	let depth = 0
	let pending: Step | undefined
	let openStep: string | undefined

	const moveTo = (index: number) => {
		current = index
		openStep = undefined
		historyStatus.set(current > 0, current < steps.length - 1)
	}
	const add = (step: Step, isMore = false) => {
		steps = [...steps.slice(0, isMore ? current : current + 1).slice(1 - HISTORY_LIMIT), step]
		moveTo(steps.length - 1)
	}
	const stateOf = (step: Step): HistoryState => {
		if (step.unamended) step.state = { ...step.state, nodes: followUp(step.state, step.unamended) }
		step.unamended = undefined
		return step.state
	}
	const record = (state: HistoryState, of?: string) => {
		const before = stateOf(steps[current]!)
		const after = keepUnchangedLists(state, before)
		const isMore = of !== undefined && of === openStep
		const isChanged = !hasSameLists(after, before)
		const earlier = isChanged && isMore && stateOf(steps[current - 1]!)
		if (earlier && hasSameLists(keepUnchangedLists(after, earlier), earlier)) {
			// The user has taken the change back by hand, such as by deleting the typed text, so its step is removed.
			steps = steps.slice(0, current)
			moveTo(current - 1)
			return
		}
		if (isChanged) add({ state: after }, isMore)
		openStep = isChanged || isMore ? of : undefined
	}

	const amend = (change: (state: HistoryState) => HistoryState) => {
		for (const step of pending ? [...steps, pending] : steps) {
			step.unamended ??= step.state
			step.state = change(step.state)
		}
	}

	moveTo(0)
	return {
		pushState(state, of) {
			if (depth > 0) pending = { state }
			else record(state, of)
		},
		pushSideChange: (sideChange) => add({ state: stateOf(steps[current]!), sideChange }),
		sideChanges: () => ({
			last: current > 0 ? steps[current]!.sideChange : undefined,
			next: steps[current + 1]?.sideChange,
		}),
		dropSideChanges(dropped) {
			const isKept = ({ sideChange }: Step) => !sideChange || (dropped && sideChange !== dropped)
			const place = steps.slice(1, current + 1).filter(isKept).length
			steps = steps.filter((step, index) => index === 0 || isKept(step))
			moveTo(place)
		},
		closeStep() {
			openStep = undefined
		},
		beginBatch() {
			depth++
		},
		endBatch() {
			if (depth === 0 || --depth > 0 || !pending) return
			record(stateOf(pending))
			pending = undefined
		},
		undo(shown) {
			if (current === 0) return undefined
			const { sideChange } = steps[current]!
			moveTo(current - 1)
			sideChange?.undo()
			return keepUnchangedLists(stateOf(steps[current]!), shown)
		},
		redo(shown) {
			const next = steps[current + 1]
			if (!next) return undefined
			moveTo(current + 1)
			next.sideChange?.redo()
			return keepUnchangedLists(stateOf(next), shown)
		},
		amendNode: (id, change) =>
			amend((state) => ({ ...state, nodes: state.nodes.map((node) => (node.id === id ? change(node) : node)) })),
		amendWith: (node, wire) =>
			amend((state) => {
				const source = state.nodes.find(({ id }) => id === wire.sourceId)
				const layerId = source?.layerId ?? pickLayerForNodes(node.layerId, state.layers)
				const nodes = [...state.nodes, { ...node, layerId }]
				return source ? { ...state, nodes, edges: [...state.edges, wire] } : { ...state, nodes }
			}),
		reset(state) {
			steps = [{ state: keepUnchangedLists(state, NOTHING) }]
			depth = 0
			pending = undefined
			moveTo(0)
		},
		lastStep: () => steps[current]!,
		// A full history drops its oldest steps. A dropped step is followed by all that are left.
		isFollowed: (step) => current > Math.max(0, steps.indexOf(step as Step)),
		held: () => [pending?.state, ...steps.map(({ state, sideChange }) => [state, sideChange?.held()])],
	}
}
