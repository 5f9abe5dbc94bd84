import { type CanvasNode, resultCount } from '#shared'
import { nodeById, useCanvas } from '../../canvas/store'
import { keepOpenFor } from '../../canvas/workspace/documentLife'
import { asOneStep } from '../../canvas/workspace/steps'
import { isRunning, runAgain } from '../generation/runs'
import type { Order } from '../kinds/nodeKind'
import { generationOf, promptKindOf } from '../kinds/nodeKinds'
import { sourceNodes, type WiredNodes } from '../references/upstreamAssets'
import { promptOf, takeDraft } from './promptState'
import { isPrompt } from './sendPrompt'

/** Those of the nodes that know what they are to make, and have nothing of it yet. */
export const unmadeNodes = (nodes: readonly CanvasNode[]): CanvasNode[] =>
	nodes.filter(
		(node) =>
			generationOf(promptKindOf(node)) && isPrompt(promptOf(node)) && resultCount(node.data) === 0 && !isRunning(node),
	)

/** What each asks for when they are ordered together: what leads from one to another is being made by then. */
export function ordersOf(unmade: readonly CanvasNode[], { nodes, edges }: WiredNodes): Order[] {
	const ids = new Set(unmade.map(({ id }) => id))
	const atWork = (node: CanvasNode) =>
		ids.has(node.id) ? { ...node, data: { ...node.data, status: 'queued', jobId: node.id } } : node
	const board = { nodes: nodes.map(atWork), edges }
	return unmade.map((node) => generationOf(promptKindOf(node))!.order(node, board, promptOf(node)))
}

/** Orders what the nodes are to make, each after those that lead to it: it waits for what they make. */
export const makeAll = (unmade: readonly CanvasNode[]): Promise<void> => keepOpenFor(orderAll(unmade))

async function orderAll(unmade: readonly CanvasNode[]): Promise<void> {
	asOneStep(() => {
		for (const { id } of unmade) takeDraft(id)
	})
	const board = useCanvas.getState()
	const marked = new Map<string, Promise<void>>()
	for (const { id } of sourcesFirst(unmade, board)) {
		const sources = sourceNodes(id, board).flatMap((source) => marked.get(source.id) ?? [])
		marked.set(
			id,
			Promise.all(sources).then(() => order(id)),
		)
	}
	await Promise.all(marked.values())
}

/** Fulfilled once the node is marked: its vendor, or a skill that rewrites the prompt, would hold up those made from it. */
async function order(nodeId: string): Promise<void> {
	const node = nodeById(nodeId)
	// Somebody may have been quicker.
	if (!node || isRunning(node)) return
	await new Promise<void>((resolve) => void runAgain(nodeId, resolve).then(resolve))
}

function sourcesFirst(nodes: readonly CanvasNode[], board: WiredNodes): CanvasNode[] {
	const left = new Map(nodes.map((node) => [node.id, node]))
	const inOrder = (node: CanvasNode): CanvasNode[] =>
		left.delete(node.id) ? [...sourceNodes(node.id, board).flatMap(inOrder), node] : []
	return nodes.flatMap(inOrder)
}
