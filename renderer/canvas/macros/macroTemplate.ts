import type { CanvasEdge, CanvasNode } from '#shared'

/** A reusable piece of a board. It also comes as a file, from anyone. */
export interface MacroTemplate {
	id: string
	name: string
	nodes: MacroNode[]
	edges: MacroEdge[]
	/** The box around the nodes, in a template made from a group. */
	group?: { label: string; width: number; height: number; bgColor?: string }
}

export interface MacroNode
	extends Pick<CanvasNode, 'type' | 'label' | 'description' | 'width' | 'height' | 'color' | 'icon'> {
	tempId: string
	/** From the template's own corner, or that of its group. */
	relX: number
	relY: number
	borderColor?: string
	/** Whatever its maker wrote. */
	data?: Record<string, unknown>
}

export interface MacroEdge extends Partial<Omit<CanvasEdge, 'id' | 'sourceId' | 'targetId'>> {
	sourceTempId: string
	targetTempId: string
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** Whether something from outside can be inserted. What its records lack is filled in then. */
export const isInsertableMacro = (value: unknown): value is MacroTemplate =>
	isRecord(value) &&
	typeof value.id === 'string' &&
	typeof value.name === 'string' &&
	Array.isArray(value.nodes) &&
	Array.isArray(value.edges) &&
	value.nodes.every((node) => isRecord(node) && typeof node.tempId === 'string' && typeof node.type === 'string')
