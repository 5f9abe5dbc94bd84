import type { CanvasEdge, CanvasNode, PortSide } from '#shared'

export type NodePatch = Partial<Omit<CanvasNode, 'id'>>
export type EdgePatch = Partial<Omit<CanvasEdge, 'id'>>

/** What the canvas asks of the workspace, which owns the document and its history. */
export interface CanvasCallbacks {
	/** Where a dragged node was let go, in the terms it is stored in. Called once, just before `onNodeDragEnd`. */
	onUpdateNodePosition(id: string, x: number, y: number): void
	/**
	 * A drag that moved the node has ended: decide its group and record the one history step of the whole drag.
	 * `framePatch` takes it into or out of a frame, as it was drawn when the button came up; apply it last, in that step.
	 */
	onNodeDragEnd(id: string, framePatch?: Pick<NodePatch, 'parentId' | 'x' | 'y'>): void
	/** Live, once a frame. `onUpdateNode` follows when the resize ends, and is its history step. */
	onUpdateNodeSize?(id: string, size: { width: number; height: number }): void
	onUpdateNode(id: string, patch: NodePatch): void
	/** By what plugins draw in the node or around it, maybe with each letter. */
	onUpdateNodeInPlace(id: string, patch: NodePatch): void
	onDeleteNode(id: string): void
	onDuplicateNode(node: CanvasNode): void
	onAddEdge(sourceId: string, targetId: string, sourcePort?: PortSide, targetPort?: PortSide): void
	onUpdateEdge(id: string, patch: EdgePatch): void
	/** Without a place the node goes where there is room in the view. */
	onQuickAddNode(kind: string, x?: number, y?: number): void
	onWrapGroup?(): void
	onWrapFrame?(): void
	onUngroup?(): void
	onAutoLayout?(): void
	/** Makes a template of what is selected. */
	onSaveAsMacro?(): void
	onSaveGroupAsMacro?(id: string): void
	onToggleAssetLibrary?(): void
	/** A style preset, as text, let go over a canvas point. */
	onDropStylePreset?(text: string, x: number, y: number): void
}

/** The menu that a right-click or a double-click on empty canvas opens, here and on the screen. */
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
