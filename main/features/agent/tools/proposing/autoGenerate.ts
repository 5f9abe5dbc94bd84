import type { KnownRunners } from '#ai'
import { type Board, errorText, lentBy, type NodeData, type OpNode, type PlannedOp } from '#shared'
import type { ChainDraft } from '../../../jobs/chains/pendingChains'
import { filledText, textsOf } from '../../../jobs/jobInput'
import type { GenerationOrder } from '../agentTool'
import { planGeneration } from './plannedGeneration'
import { boardWith } from './upstream'

/** Whether `autoGenerateBatch` plans generations for new nodes of this type. */
const isGenerating = (type: string) => type === 'image' || type === 'video' || type === 'audio'

/** What agents write where they have no prompt yet. */
const PLACEHOLDERS = new Set([
	...['tbd', 'todo', 'placeholder', 'New image', 'New video', 'New audio', 'Placeholder', 'Placeholder image', 'TBD'],
	...['To be filled', 'Unfilled', 'Empty', 'None', '新图片', '新视频', '新音频', '占位', '占位图', '待定', '待填'],
	...['未填', '空', '无'],
])

export function isPlaceholderPrompt(prompt: string): boolean {
	const trimmed = prompt.trim()
	return !trimmed || PLACEHOLDERS.has(trimmed) || PLACEHOLDERS.has(trimmed.toLowerCase())
}

export interface GeneratingBatch {
	ops: PlannedOp[]
	orders: GenerationOrder[]
	chains: ChainDraft[]
	/** Remarks that the agent gets with the answer. */
	notes: string[]
}

/** Plans the generations of a proposal's new image, video and audio nodes. */
export async function autoGenerateBatch(
	planned: readonly PlannedOp[],
	old: Board | null,
	runners: KnownRunners,
): Promise<GeneratingBatch> {
	const board = boardWith(old, planned)
	const ops: PlannedOp[] = []
	const orders: GenerationOrder[] = []
	const chains: ChainDraft[] = []
	const notes: string[] = []
	const jobByNode = new Map<string, string>()
	for (const op of planned) {
		if (op.op === 'update_node' && op.patch.data) {
			ops.push({ ...op, patch: { ...op.patch, data: withChosenRatio(op.patch.data) } })
			continue
		}
		const modality = op.op === 'add_node' && op.node.type
		if (op.op !== 'add_node' || !modality || !isGenerating(modality)) {
			ops.push(op)
			continue
		}
		const { id, node } = op
		const { label, description } = node
		const data = asButtonsRead(modality, node)
		ops.push({ ...op, node: { ...node, data } })
		if (lentBy({ type: modality, data })) {
			notes.push(`"${label}" carries its own asset — placed as-is, no auto-generation`)
			continue
		}
		const prompt = (filledText(data.prompt) ?? filledText(description) ?? label).trim()
		if (isPlaceholderPrompt(prompt) || filledText(data.jobId)) continue

		try {
			const planned = await planGeneration({ ...node, id, data }, modality, { prompt }, { board, runners, jobByNode })
			jobByNode.set(id, planned.jobId)
			ops.push(planned.update)
			notes.push(...planned.notes)
			if (planned.order) orders.push(planned.order)
			if (!planned.chain) continue
			chains.push(planned.chain)
			const count = planned.chain.slots.length
			notes.push(`"${label}" waiting for ${count} upstream generation(s) to complete before auto-enqueue`)
		} catch (error) {
			notes.push(`"${label}" is not generated: ${errorText(error)}`)
		}
	}
	return { ops, orders, chains, notes }
}

/** Marks an agent's aspect ratio as chosen. Otherwise an order with reference pictures could take theirs. */
const withChosenRatio = (data: NodeData): NodeData => ({
	...(filledText(data.aspectRatio) && { chosenRatio: data.aspectRatio }),
	...data,
})

/**
 * Turns an agent's data into what the node's button expects. A picture in the data of a video becomes a reference. A
 * sound that the agent places gets a file name, because without one it would be taken for a generated song.
 */
function asButtonsRead(type: string, { label, data = {} }: OpNode): NodeData {
	const picture = type === 'video' && lentBy({ type: 'image', data })
	const isOwnSound = type === 'audio' && lentBy({ type, data }) && !filledText(data.prompt)
	return {
		...(isOwnSound && { audioName: label }),
		...withChosenRatio(data),
		...(picture && { refFileIds: [picture.assetUrl, ...textsOf(data.refFileIds)] }),
	}
}
