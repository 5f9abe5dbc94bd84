import type { CanvasEdge, CanvasNode, PortSide } from '#shared'

export type NodePatch = Partial<Omit<CanvasNode, 'id'>>
export type EdgePatch = Partial<Omit<CanvasEdge, 'id'>>

/** What the canvas asks of the workspace, which owns the document and its history. */
export interface CanvasCallbacks {
	/** Stores where a dragged node was dropped, relative to its container. Called once, just before `onNodeDragEnd`. */
	onUpdateNodePosition(id: string, x: number, y: number): void
	/**
	 * Called after a drag that moved the node. Decides which group holds it, and records the whole drag as one undo step.
	 * `framePatch` puts the node into a frame or takes it out of one. Apply it in the same step, unless a group holds the
	 * node.
	 */
	onNodeDragEnd(id: string, framePatch?: Pick<NodePatch, 'parentId' | 'x' | 'y'>): void
	/** Called once a frame during a resize, without an undo step. */
	onUpdateNodeSize?(id: string, size: { width: number; height: number }): void
	onUpdateNode(id: string, patch: NodePatch): void
	/** Called by the bodies and overlays of nodes, maybe with every typed letter. */
	onUpdateNodeInPlace(id: string, patch: NodePatch): void
	onDeleteNode(id: string): void
	onDuplicateNode(node: CanvasNode): void
	onAddEdge(sourceId: string, targetId: string, sourcePort?: PortSide, targetPort?: PortSide): void
	onUpdateEdge(id: string, patch: EdgePatch): void
	/** Without `x` and `y`, the workspace chooses the place. */
	onQuickAddNode(kind: string, x?: number, y?: number): void
	onWrapGroup?(): void
	onWrapFrame?(): void
	onUngroup?(): void
	onAutoLayout?(): void
	/** Makes a template of what is selected. */
	onSaveAsMacro?(): void
	onSaveGroupAsMacro?(id: string): void
	onToggleAssetLibrary?(): void
	/** Called when a style preset is dropped on the canvas. `text` is what `encodeStyleDrag` returns. */
	onDropStylePreset?(text: string, x: number, y: number): void
}

/** The menu for adding and grouping nodes. Its place is given in the window and on the canvas. */
export interface QuickAddMenuProps {
	screenX: number
	screenY: number
	canvasX: number
	canvasY: number
	selectedNodeIds: string[]
	onSelect(kind: string, canvasX: number, canvasY: number): void
	onClose(): void
	onWrapGroup?(): void
	onWrapFrame?(): void
	onUngroup?(): void
	onSaveAsMacro?(): void
}

export interface NodeSearchPopupProps {
	query: string
	matches: CanvasNode[]
	onQueryChange(query: string): void
	onSelect(nodeId: string): void
	onClose(): void
}
