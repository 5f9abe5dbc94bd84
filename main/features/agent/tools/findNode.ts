import { type Board, type CanvasNode, nodeDisplayName } from '#shared'
import { type Asker, askedAboutNode } from '../plans/canvasPlans'
import { fail, type ToolResult } from './agentTool'
import { unwrapCanvasData } from './canvasText'

const MAX_CANDIDATES = 5

const bare = (reference: string): string => unwrapCanvasData(reference).trim().replace(/^@/, '')

/**
 * Finds the node that an agent names by its id, its label or "@label". If the name isn't clear, `candidates` holds the
 * labels of similar nodes.
 */
export function resolveNodeRef(board: Board | null, reference: string): { node?: CanvasNode; candidates?: string[] } {
	const wanted = bare(reference)
	if (!board || !wanted) return {}
	const { nodes } = board
	const small = wanted.toLowerCase()
	const labelOf = (node: CanvasNode) => String(nodeDisplayName(node) ?? '')
	// Looks for the original labels too, because the agent may not know that the user has renamed the node.
	const find = (isMeant: (label: string) => boolean) =>
		nodes.find((node) => isMeant(labelOf(node))) ?? nodes.find(({ label }) => isMeant(String(label ?? '')))
	const exact =
		nodes.find(({ id }) => id === wanted) ??
		find((label) => label === wanted) ??
		find((label) => label.toLowerCase() === small)
	if (exact) return { node: exact }
	const similar = nodes.filter((node) => labelOf(node).toLowerCase().includes(small))
	return similar.length === 1 ? { node: similar[0] } : { candidates: similar.slice(0, MAX_CANDIDATES).map(labelOf) }
}

/** The answer if a node isn't found. If a plan that isn't applied yet adds the node, the answer says so. */
export function nodeNotFound(asker: Asker, reference: string, candidates?: string[]): ToolResult {
	const wanted = bare(reference)
	const asked = askedAboutNode(asker, (id, label) => id === wanted || label === wanted)
	return fail(asked ?? 'node not found', candidates?.length ? { candidates } : {})
}
