import { create } from 'zustand'
import type { Point, PortSide, ShotPlace } from '#shared'

/** What the canvas shows and does at the moment. None of it is saved. */
export interface ViewState {
	/** Its overlay is open and it lies on top of the others. */
	focusedNodeId?: string
	draggedNodeId?: string
	resizedNodeId?: string
	isPanning: boolean
	/** A press on empty canvas that may still become a pan, a marquee or a click. */
	isPressed: boolean
	/** Two opposite corners, in canvas units. */
	marquee?: { start: Point; end: Point }
	/** The port that a connection is being dragged from. */
	connecting?: { nodeId: string; port: PortSide }
	/** The node that takes the next clicked ones as references. */
	refTargetId?: string
	/** Nodes that are being worked on before, or without, a job that their data names. */
	workingNodeIds?: ReadonlySet<string>
	/** Why the last connection was refused, while the banner says so. */
	refusal?: string
	/** A group or a frame. */
	renamedContainerId?: string
	/** The node whose prompt takes the keyboard next. */
	writingNodeId?: string
	/** The storyboard that opens this part of a shot next. */
	soughtShot?: ShotPlace & { nodeId: string }
	/** That of the latest bar below a node. */
	promptBarHeight?: number
	editedEdgeId?: string
	/** The menu of new nodes, and whether they may go where there is room: nobody has pointed at a place. */
	quickAdd?: { screen: Point; canvas: Point; isAnywhere?: boolean }
	/** What is searched for; absent while the search is closed. */
	search?: string
	searchHits?: ReadonlySet<string>
}

export const useView = create<ViewState>()(() => ({ isPanning: false, isPressed: false }))

/** Where the canvas lies in the window, in pixels. Measured when that changes, never during a gesture. */
export const useCanvasBox = create(() => ({
	left: 0,
	top: 0,
	width: globalThis.innerWidth || 0,
	height: globalThis.innerHeight || 0,
}))
