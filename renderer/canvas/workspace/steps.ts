import type { CanvasEdge, CanvasNode } from '#shared'
import { holdFiles } from '../../core/heldFiles'
import { createCanvasHistory } from '../history/createCanvasHistory'
import { type Document, nodeById, setBoard, setNodes, showBoard, useCanvas, withFollowUp } from '../store'

const history = createCanvasHistory(useCanvas.getState(), withFollowUp)
holdFiles(history.held)

/** Makes the document as it stands now one undo step. */
export const recordStep = (): void => history.pushState(useCanvas.getState())

/** Like `recordStep`, but successive calls with the same `of` add to one step, until the user leaves the field. */
export function recordMore(of: string): void {
	history.pushState(useCanvas.getState(), of)
	document.addEventListener('focusout', leaveField)
}

function leaveField({ target }: FocusEvent): void {
	// If the field still is the active element, only another window has come to the front.
	if (document.activeElement !== target) history.closeStep()
}

/** Changes beside the board, such as of a storyboard, are steps too, so undo takes back all changes in their order. */
export const { pushSideChange, sideChanges, dropSideChanges, lastStep, isFollowed } = history

/** Changes the document and makes that one undo step. */
export function edit(change: Partial<Document>): void {
	setBoard(change)
	recordStep()
}

/** Makes one undo step of all steps that `run` records before it returns. If it records none, there is none. */
export function asOneStep<Result>(run: () => Result): Result {
	history.beginBatch()
	try {
		return run()
	} finally {
		history.endBatch()
	}
}

/**
 * Changes a node of the present board, there and in all undo steps, without a step of its own. Use it for what happens
 * by itself, such as a result that arrives, because undo must never take that back. `change` returns the node itself to
 * leave it as it is.
 */
export function amendNode(id: string, change: (node: CanvasNode) => CanvasNode): void {
	const node = nodeById(id)
	const changed = node && change(node)
	if (changed === node) return
	setNodes((nodes) => nodes.map((other) => (other === node ? changed! : other)))
	history.amendNode(id, change)
}

/**
 * Adds a node, and the wire that leads to it, to the board and to the undo steps. Use it for a result that arrives in a
 * new node, because undo must never take that back.
 */
export function amendWith(node: CanvasNode, wire: CanvasEdge): void {
	const { nodes, edges } = useCanvas.getState()
	setBoard({ nodes: [...nodes, node], edges: [...edges, wire] })
	history.amendWith(node, wire)
}

/** Removes all undo steps, so that the user can only undo what changes from now on. */
export const restartHistory = (): void => history.reset(useCanvas.getState())

/** Undoes the last step. Returns whether there was one. */
export function stepBack(): boolean {
	const before = history.undo(useCanvas.getState())
	if (before) showBoard(before)
	return before !== undefined
}

export function stepForward(): boolean {
	const after = history.redo(useCanvas.getState())
	if (after) showBoard(after)
	return after !== undefined
}
