import { create } from 'zustand'
import type { Point, PortSide, ShotPlace } from '#shared'

/** What the canvas shows and does at the moment. None of it is saved. */
export interface ViewState {
	/** The node whose toolbar and prompt bar are open. */
	focusedNodeId?: string
	draggedNodeId?: string
	resizedNodeId?: string
	isPanning: boolean
	/** The button is held down on empty canvas, with another tool than the pan tool. */
	isPressed: boolean
	/** Two opposite corners, in canvas units. */
	marquee?: { start: Point; end: Point }
	/** The port that a connection is being dragged from. */
	connecting?: { nodeId: string; port: PortSide }
	/** Set while the user picks references by clicking nodes. The clicked nodes are wired into this one. */
	refTargetId?: string
	/**
	 * Nodes that count as generating even if their data names no job. The job may not be queued yet, or none may be
	 * needed.
	 */
	workingNodeIds?: ReadonlySet<string>
	/** Why the last connection was refused, while the banner says so. */
	refusal?: string
	/** The group or frame whose name is being edited. */
	renamedContainerId?: string
	/** The node whose text field gets the focus next. The field then resets this. */
	writingNodeId?: string
	/** The part of a shot that the storyboard in the node `nodeId` opens next. The storyboard then resets this. */
	soughtShot?: ShotPlace & { nodeId: string }
	/** The height of the prompt bar below a node. `undefined` while none is open. */
	promptBarHeight?: number
	editedEdgeId?: string
	/**
	 * The place of the open menu for new nodes. With `isAnywhere` the user hasn't pointed at a place, so the new node
	 * goes where there is room.
	 */
	quickAdd?: { screen: Point; canvas: Point; isAnywhere?: boolean }
	/** What is searched for; absent while the search is closed. */
	search?: string
	searchHits?: ReadonlySet<string>
}

export const useView = create<ViewState>()(() => ({ isPanning: false, isPressed: false }))

/** Where the canvas lies in the window, in pixels. `trackCanvasBox` measures it, so that gestures needn't. */
export const useCanvasBox = create(() => ({
	left: 0,
	top: 0,
	width: globalThis.innerWidth || 0,
	height: globalThis.innerHeight || 0,
}))
