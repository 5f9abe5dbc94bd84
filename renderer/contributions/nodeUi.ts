import type { ComponentType } from 'react'
import type { CanvasEdge, CanvasNode, Rect, Viewport } from '#shared'
import type { RuntimeContext } from './nodeTypeDef'

/** How a type's body, toolbar and prompt bar are drawn from its definition. */
export interface NodeUi {
	mode?: string
	body?: { type?: string; source?: string; component?: ComponentType<CustomBodyProps> }
	toolbar?: {
		actions?: NodeAction[]
		extensions?: ComponentType<{ ctx: NodeUiContext }>[]
		component?: ComponentType<{ ctx: NodeUiContext }>
	}
	promptBar?: {
		schema?: PromptBarField[]
		extensions?: ComponentType<{ ctx: NodeUiContext }>[]
		component?: ComponentType<{ ctx: NodeUiContext }>
		width?: number
	}
}

/** What the toolbar and prompt bar of a selected node can read and do. */
export interface NodeUiContext extends RuntimeContext {
	node: CanvasNode
	selected: true
	/** Ids of the nodes wired into this one. */
	refs: string[]
	update(patch: Partial<CanvasNode>): void
	execute(): Promise<void>
	delete(): void
	duplicate(): void
	select(): void
	close(): void
	emit(name: string, value?: unknown): void
}

export interface NodeAction {
	id: string
	/** The key of a text in the app's dictionaries, or the text itself. */
	label: string
	icon?: string
	order?: number
	visible?(ctx: NodeUiContext): boolean
	disabled?(ctx: NodeUiContext): boolean
	execute(ctx: NodeUiContext): void | Promise<void>
}

export interface PromptBarField {
	id: string
	/** `textarea`, `select`, `slider`, `switch`, `model`, `asset`; anything else is a line of text. */
	type: string
	/** The key in the node's data that the field edits. */
	bind: string
	label?: string
	placeholder?: string
	defaultValue?: unknown
	options?: (string | { value: string; label?: string })[]
	min?: number
	max?: number
	step?: number
	/** A complete control description, used in place of one made from the field. */
	control?: Record<string, unknown>
}

/** The props of a component that draws the body of a node. */
export interface NodeBodyProps {
	node: CanvasNode
	onUpdate(patch: Partial<CanvasNode>): void
}

/** The props of a body that is set in the definition of a node type, as `ui.body.component`. */
export interface CustomBodyProps extends NodeBodyProps {
	selected: boolean
	nodes: CanvasNode[]
	edges: CanvasEdge[]
	onSelect(): void
}

export interface NodeBarsProps {
	node: CanvasNode
}

export interface NodeOverlayProps extends NodeBodyProps {
	selected: true
	viewport: Viewport
	/** The canvas area in the window, in pixels. */
	canvasBox: { left: number; top: number; width: number; height: number }
	/** The node's box on the canvas, in canvas units. */
	worldBox: Rect
	onClose(): void
}
