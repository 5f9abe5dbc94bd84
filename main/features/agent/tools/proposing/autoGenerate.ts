import type { Board, NodeData, PlannedOp } from '#shared'
import type { ChainDraft } from '../../../jobs/chains/pendingChains'
import { textOf } from '../../../jobs/jobInput'
import type { GenerationOrder } from '../agentTool'
import { buildGenerationInput } from './generationInput'
import { planGeneration } from './plannedGeneration'
import { resolveUpstream } from './upstream'

/** New nodes that generate by themselves, and the media of their own that they may bring in place of that. */
const GENERATING = {
	image: ({ imageUrl, imageAssetUrl }: NodeData) => textOf(imageUrl) ?? textOf(imageAssetUrl),
	video: ({ videoUrl }: NodeData) => textOf(videoUrl),
	audio: ({ audioUrl }: NodeData) => textOf(audioUrl),
}

const isGenerating = (type: string): type is keyof typeof GENERATING => Object.hasOwn(GENERATING, type)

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
	/** For the agent. */
	notes: string[]
}

/** Plans a generation for each new image, video and audio node with a prompt. */
export function autoGenerateBatch(planned: readonly PlannedOp[], board: Board | null): GeneratingBatch {
	const ops: PlannedOp[] = []
	const orders: GenerationOrder[] = []
	const chains: ChainDraft[] = []
	const notes: string[] = []
	const jobByNode = new Map<string, string>()
	for (const op of planned) {
		const modality = op.op === 'add_node' && op.node.type
		if (op.op !== 'add_node' || !modality || !isGenerating(modality)) {
			ops.push(op)
			continue
		}
		const { id, node } = op
		const { label, description } = node
		// What an agent names, it has chosen.
		const data: NodeData = {
			...(textOf(node.data?.aspectRatio) && { chosenRatio: node.data?.aspectRatio }),
			...node.data,
		}
		ops.push({ ...op, node: { ...node, data } })
		if (GENERATING[modality](data)) {
			notes.push(`"${label}" carries its own asset — placed as-is, no auto-generation`)
			continue
		}
		const prompt = (textOf(data.prompt) ?? textOf(description) ?? label).trim()
		if (isPlaceholderPrompt(prompt) || textOf(data.jobId)) continue

		const upstream = resolveUpstream(id, board, { ops: planned, jobByNode })
		notes.push(...upstream.notes)
		const request = buildGenerationInput({ prompt }, data, modality)
		const { jobId, update, order, chain } = planGeneration({ id, label, data }, modality, request, upstream)
		jobByNode.set(id, jobId)
		ops.push(update)
		if (order) orders.push(order)
		if (!chain) continue
		chains.push(chain)
		const count = upstream.pending.length
		notes.push(`"${label}" waiting for ${count} upstream generation(s) to complete before auto-enqueue`)
	}
	return { ops, orders, chains, notes }
}
