/*
 * Starts generation for one existing node, on an agent's request. After the node is resolved, a
 * text is written in the background and proposed once it is there, while the other modalities are
 * planned first and then proposed as a job, or as a chain that waits for upstream nodes. Both ways
 * hand their ops to `context.propose`; nothing here writes to the board directly. The job path
 * goes through `once`, which keeps a module-wide set of node ids so that two calls can't order the
 * same node at the same time.
 */
import {
	errorText,
	Failure,
	newEdgeId,
	newNodeId,
	nodeDisplayName,
	type OpNode,
	type PlannedOp,
	reasonText,
	whyUnfinished,
} from '#shared'
import { generateText } from '../../../ai/aiService'
import { readBoardFile } from '../../../canvas/store'
import { filledText } from '../../../jobs/jobInput'
import { jobStore } from '../../../jobs/jobStore'
import { readRunners } from '../../../providers/knownRunners'
import { isGenerationWaiting } from '../../plans/canvasPlans'
import { defineTool, fail, succeed, type ToolContext, type ToolResult } from '../agentTool'
import { nodeNotFound, resolveNodeRef } from '../findNode'
import { MODALITIES } from '../reading/listProviders'
import { flag, list, number, oneOf, text } from '../schemas'
import { planGeneration } from './plannedGeneration'
import { boardWith } from './upstream'

const DESCRIPTION = `The "Generate" button of a node that exists: an image, video, audio, music or text node. Usually propose_canvas_ops creates a node and generates it too; use this to generate a node again, or one that was created without a prompt.

The user is asked first whether to order it, with its price; with auto-approve only once it adds up, or after a refusal. Then the generation begins, and a card asks to bind its result to the node: one click, and the result lands there and stays. A rejected card cancels the generation. It costs the user money, so ask once: a node that is still generating refuses a second one. You are woken up once it has ended and the user has applied the card.

What you leave out comes from the node's settings, and the service and model from the user's routes. Nodes that are wired into this one are used by themselves: images, a style, and for a video also videos and sounds. A video's only image is its first frame; with flf the second image is the last frame. Prefer an edge (propose_canvas_ops) to copying URLs. When a wired node is still generating, this one waits for it ("waiting-upstream") and starts by itself.`

const urls = (description: string) => list(text(), description)

export const generateMedia = defineTool({
	name: 'generate_media',
	description: DESCRIPTION,
	input: {
		node: text('The node: its id, such as from propose_canvas_ops\' tempIds, or its label, also as "@label".'),
		modality: oneOf(MODALITIES, 'What to generate: that of the node.'),
		prompt: text('What to make. With a first frame: how it moves.')
			.trim()
			.min(1, 'generate requires a non-empty prompt'),
		providerId: text('From list_providers; rarely needed.').optional(),
		model: text('From list_providers; rarely needed.').optional(),
		ratio: text('Such as "16:9".').optional(),
		count: number('How many images.').optional(),
		resolution: text('Such as "1080P" for videos, "2K" for images: list_providers has those of each model.').optional(),
		durationSec: number('How long, in seconds. A length that the model lacks becomes the next longer one.').optional(),
		audio: flag('Whether a video gets sound.').optional(),
		imageAssetUrl: text('The first frame of a video: the prompt then describes the motion.').optional(),
		refAssetUrls: urls(
			'Images to go by. This list stands in place of the images, videos and sounds that are wired into the node.',
		).optional(),
		refVideoAssetUrls: urls('Videos whose motion a video is to follow.').optional(),
		refAudioAssetUrls: urls('Sounds whose beat a video is to follow.').optional(),
		flf: flag('A video from its first to its last frame; needs both.').optional(),
		lastImageAssetUrl: text('The last frame of such a video.').optional(),
	},
	async run(input, context) {
		const { modality, prompt } = input
		const board = await readBoardFile(context.canvasId)
		const { node, candidates } = resolveNodeRef(board, input.node)
		if (!node) return nodeNotFound(context, input.node, candidates)
		const { id } = node
		const label = nodeDisplayName(node)
		if (modality === 'text') {
			// Awaited before the writing starts, so a rejection here leaves nothing begun. A text
			// has no known price: it counts as one unpriced item with a cost of 0.
			await context.askLeave?.({ made: { text: 1 }, costUsd: 0, unpriced: 1 }, reasonText('writingTexts', { label }))
			return writeText({ id, label }, prompt, context)
		}

		// The empty list means that no ops are pending: the plan rests on the board as it was just
		// read.
		const surroundings = { board: boardWith(board, []), runners: await readRunners() }
		// Planning comes before `once`, so an error in the input leaves `ordering` untouched, and
		// a busy node is refused only after its plan was made.
		const { jobId, update, order, chain, notes } = await planGeneration(node, modality, input, surroundings)
		return once(id, async () => {
			// With a chain, no order is proposed. `waits` is the number of its slots: two slots
			// give `waits: 2`.
			if (chain) {
				await context.propose({ ops: [update], summary: reasonText('willGenerate', { label }), chains: [chain] })
				const waits = chain.slots.length
				return succeed({ status: 'waiting-upstream', waits, ...(notes.length > 0 && { notes }) })
			}
			const summary = reasonText(SUMMARIES[modality], { label })
			await context.propose({ ops: [update], summary, orders: order && [order] })
			// For agents outside the app the generation is ordered only once the user applies the plan.
			return succeed({ jobId, status: context.sessionId ? 'queued' : 'asking' })
		})
	},
})

/**
 * Text has no entry, because `run` has returned by the time this is read.
 */
const SUMMARIES = {
	image: 'generatingImage',
	video: 'generatingVideo',
	audio: 'generatingAudio',
	music: 'generatingMusic',
} as const

/** The nodes whose generation is being ordered right now. */
const ordering = new Set<string>()

/** Runs `order` unless the node is generating already, because the user would pay twice. */
async function once(nodeId: string, order: () => Promise<ToolResult>): Promise<ToolResult> {
	// No await may come between this check and the `add`, or two calls could both pass before
	// either has marked the node.
	if (ordering.has(nodeId)) return BUSY
	ordering.add(nodeId)
	try {
		// The `await` before `order()` matters: without it, `finally` would release the node while
		// its proposal is still under way. The job store is asked only if no plan is waiting
		// already.
		return isGenerationWaiting(nodeId) || (await isGenerating(nodeId)) ? BUSY : await order()
	} finally {
		// Runs after a refusal or an error too, so that the node can be tried again.
		ordering.delete(nodeId)
	}
}

const BUSY = fail(
	'this node is already generating, or its generation waits for others or for the user. One generation per node at a time: wait for it, or ask the user to cancel it.',
)

const isGenerating = async (nodeId: string): Promise<boolean> =>
	(await jobStore.unfinished()).some((job) => job.nodeId === nodeId)

/** The longest description that a canvas op may contain. */
const DESCRIBED_LENGTH = 4000

/** Starts to write a text and answers at once. The finished text is proposed as a plan of its own. */
function writeText(node: { id: string; label: string }, prompt: string, context: ToolContext): ToolResult {
	const { id, label } = node
	const write = async () => {
		const { text, model, stopReason } = await generateText({ prompt, reasoning: 'off' })
		const data = { text, mode: 'display', ...(filledText(model) && { model }) }
		// Only the description is cut. Of a text with 5000 characters it gets the first 4000,
		// while `data.text` keeps all 5000.
		const written = { description: text.slice(0, DESCRIBED_LENGTH), data }
		const why = whyUnfinished(stopReason)
		// Read only after the text has been generated, because the node may have changed in the
		// meantime.
		const board = await readBoardFile(context.canvasId)
		const { text: before, fileId, mode } = board?.nodes.find((node) => node.id === id)?.data ?? {}
		// A file counts as a document if it is shown as one or the node has no text. A node with a
		// `fileId`, mode `display` and some text is therefore updated in place.
		const isDocument = fileId && (mode === 'file' || !before)
		// An unfinished text goes beside the node only if there is an earlier text to keep; an
		// empty node takes it directly.
		const ops: PlannedOp[] =
			isDocument || (why && before) ? besideNode({ id, label }, written) : [{ op: 'update_node', id, patch: written }]
		// Proposed before the throw below, so the user gets the partial text as well as the reason
		// why it stopped.
		await context.propose({ ops, summary: reasonText('generatingText') })
		if (why) throw new Failure(why)
	}
	// `writeText` returns without awaiting this, so errors are caught here and passed to
	// `tellFailure` instead of ending as an unhandled rejection.
	const written = write().catch((error) => {
		console.error('[client-tools] text generation failed:', error)
		context.tellFailure?.({ nodeId: id, label, type: 'text', error: errorText(error) })
	})
	context.goesOn?.(written)
	return succeed({ status: 'generating' })
}

/**
 * Puts the text into a new node beside the old one. That is needed if the old node holds a document, or a text that an
 * unfinished text must not replace.
 */
function besideNode({ id, label }: { id: string; label: string }, written: Partial<OpNode>): PlannedOp[] {
	// The id is made up front because the edge must name the new node within the same plan.
	const newId = newNodeId()
	return [
		{ op: 'add_node', id: newId, node: { ...written, type: 'prompt', label } },
		{ op: 'add_edge', id: newEdgeId(), sourceId: id, targetId: newId },
	]
}
