import {
	type Asset,
	type Board,
	type CanvasNode,
	definedOnly,
	lendsOf,
	lentBy,
	type NodeData,
	type OpNode,
	type PlannedOp,
	textOf,
	type WiredNodes,
} from '#shared'
import type { ChainSlot } from '../../../jobs/chains/chainInput'
import type { JobInput } from '../../../jobs/jobInput'

/** As pages make it while it shows nothing. */
const placed = (id: string, { data, ...node }: OpNode) =>
	({ width: 180, height: 320, ...node, id, data: { aspectRatio: '9:16', ...data } }) as CanvasNode

/** The board with what a proposal adds to it. */
export const boardWith = (board: Board | null, ops: readonly PlannedOp[]): WiredNodes => ({
	nodes: [...(board?.nodes ?? []), ...ops.flatMap((op) => (op.op === 'add_node' ? [placed(op.id, op.node)] : []))],
	edges: [...(board?.edges ?? []), ...ops.filter((op) => op.op === 'add_edge')],
})

const ENDED = new Set<unknown>(['done', 'completed', 'failed', 'error', 'cancelled'])

/** The job that the node waits for. */
const inFlightJobId = (data: NodeData = {}): string | undefined =>
	ENDED.has(data.status) ? undefined : textOf(data.jobId)

/** Stands in a request for what a job has yet to make. */
const PENDING = 'job:'

/** What nodes lend, or will: those of a proposal have got their jobs already. */
export const lentLater =
	(jobByNode: ReadonlyMap<string, string>) =>
	(source: CanvasNode): Asset | undefined => {
		const [, kind] = lendsOf(source.type)[0] ?? []
		const jobId = jobByNode.get(source.id) ?? inFlightJobId(source.data)
		return lentBy(source) ?? (kind && jobId ? { assetUrl: PENDING + jobId, kind } : undefined)
	}

/** For the agent: what is wired into the node and of no use. */
export const uselessSources = (nodeId: string, { nodes, edges }: WiredNodes, lent: (node: CanvasNode) => unknown) =>
	edges.flatMap(({ sourceId, targetId }) => {
		if (targetId !== nodeId) return []
		const source = nodes.find(({ id }) => id === sourceId)
		if (!source) return [`Edge target node ${sourceId} does not exist, skipped`]
		if (source.type === 'style' || lent(source)) return []
		const name = `Upstream "${source.label || source.id}"`
		return lendsOf(source.type).length > 0
			? [`${name} has no asset yet`]
			: [`${name} is a ${source.type} node, skipping auto-resolve`]
	})

/** Takes what is still to be made out of a request: each has a slot there. */
export function takeOutPending(request: JobInput): { input: JobInput; slots: ChainSlot[] } {
	const input = { ...request }
	const slots: ChainSlot[] = []
	for (const name of Object.keys(request).filter((name) => /AssetUrls?$/.test(name))) {
		const urls = [request[name]].flat().map(String)
		const ready = urls.filter((url) => !url.startsWith(PENDING))
		if (ready.length === urls.length) continue
		input[name] = ready.length > 0 ? ready : undefined
		const fill = name.replace(/s$/, '') as ChainSlot['fill']
		for (const [at, url] of urls.entries())
			if (!ready.includes(url)) slots.push({ waitJobId: url.slice(PENDING.length), fill, at })
	}
	return { input: definedOnly(input), slots }
}
