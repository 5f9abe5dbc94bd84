import type { NodeUi } from './nodeUi'

/** How nodes of one type are created, drawn and run. */
export interface NodeTypeDef {
	type: string
	label: string
	description: string
	/** The name of an icon in `canvas/nodes/nodeIcon.ts`. For other names, a general icon is shown. */
	icon: string
	color: string
	size: { width: number; height: number }
	/** Copied into every new node of the type. */
	defaultData?: Record<string, unknown>
	/** What runs the node. A string is the type of the job that is queued for it. */
	runtime?: string | NodeExecutor | { create(context: RuntimeContext): NodeExecutor }
	inputs?: NodePort[]
	outputs?: NodePort[]
	ui?: NodeUi
}

export interface NodeExecutor {
	validate?(context: RuntimeContext): { valid: boolean; errors: string[] } | undefined
	execute(context: RuntimeContext): Promise<NodeRunResult>
}

export interface NodeRunResult {
	status?: 'success' | 'failed'
	/** Written into the node's data. */
	outputs?: Record<string, unknown>
	error?: { code?: string; message: string }
}

export interface RuntimeContext {
	nodeId: string
	nodeType: string
	/** The node's data. */
	state: Record<string, unknown>
	setState(key: string, value: unknown): void
	updateState(patch: Record<string, unknown>): void
}

export interface NodePort {
	/** The key in the node's data that an input port edits. */
	name: string
	type: string
	options?: (string | { value: string; label?: string })[]
	required?: boolean
	multiline?: boolean
	min?: number
	max?: number
	step?: number
}
