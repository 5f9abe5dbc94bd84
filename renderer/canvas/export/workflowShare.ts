import type { Board, CanvasEdge, CanvasNode, Layer } from '#shared'
import { redactForExport } from './redactForExport'

const LONGEST_TITLE = 120

/** The file in which a board is shared with a gallery. */
export interface SharedWorkflowFile {
	version: 1
	/** ISO 8601, in UTC. */
	exportedAt: string
	title: string
	nodes: CanvasNode[]
	edges: CanvasEdge[]
	layers: Layer[]
}

export interface WorkflowShare {
	workflow: SharedWorkflowFile
	/** A picture of the board as a data URL; empty for an empty board. */
	snapshot: string
	/** The hash of the saved workflow file, in hexadecimal digits. */
	sha256: string
}

type Content = Pick<Board, 'nodes' | 'edges' | 'layers'>

const withoutSelection = <Item extends object>(item: Item): Item => {
	const { selected, ...rest } = item as Item & { selected?: unknown }
	return rest as Item
}

export const toSharedWorkflowFile = ({ nodes, edges, layers }: Content, title: string): SharedWorkflowFile => ({
	version: 1,
	exportedAt: new Date().toISOString(),
	title: title.slice(0, LONGEST_TITLE),
	nodes: redactForExport(nodes.map(withoutSelection)),
	edges: redactForExport(edges.map(withoutSelection)),
	layers: redactForExport(layers),
})

export const serializeWorkflow = (workflow: SharedWorkflowFile): string => JSON.stringify(workflow)

export async function buildWorkflowShare(board: Content, title: string, snapshot: string): Promise<WorkflowShare> {
	const workflow = toSharedWorkflowFile(board, title)
	const text = new TextEncoder().encode(serializeWorkflow(workflow))
	const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', text))
	const sha256 = Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')
	return { workflow, snapshot, sha256 }
}
