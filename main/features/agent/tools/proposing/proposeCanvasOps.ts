/*
 * Lets an agent propose a batch of canvas changes as one plan. A run reads the board, has the
 * batch checked against it, lets the planning step turn the checked ops into ops with orders and
 * chains, and hands all of it to the caller's `propose`, whose plan id goes back to the agent. The
 * check and the planning share one copy of the board. An empty or invalid batch ends the run
 * earlier with a failed result, so nothing is planned or proposed for it.
 */
import * as z from 'zod'
import { CANVAS_OPS_JSON_SCHEMA, checkCanvasOps, OP_NODE_TYPES } from '#shared'
import { boardIdSets, readBoardFile } from '../../../canvas/store'
import { readRunners } from '../../../providers/knownRunners'
import { askedAboutNode } from '../../plans/canvasPlans'
import { defineTool, fail, succeed } from '../agentTool'
import { text } from '../schemas'
import { autoGenerateBatch } from './autoGenerate'

/**
 * The agent learns the rules of the tool from this text alone, so it has to change together with
 * the behaviour that it describes. The node types are filled in from the shared list and follow it
 * by themselves.
 */
const DESCRIPTION = `The only way to create, change or delete nodes and edges, one or a whole flow. The canvas lives in the app's window: writing board files, scripts or anything else changes nothing that the user sees. What this tool can't do, ask the user for, and never claim that it is done.

The batch is checked and shown to the user as a card with "Apply" and "Reject". Nothing is on the canvas when this call returns. Build on it once the user has applied it: you are woken up then. Small plans that delete and generate nothing may be applied without a click; when the user has switched on auto-approve, larger ones and those that generate are too.

One wish, one batch: before anything is generated, the user is asked whether to order it, with its price; with auto-approve only once it adds up, or after a refusal.

NAMES. Existing nodes go by their ids from read_canvas, new ones by the tempId that you give them; the answer's tempIds tell their real ids. At most 200 ops. For a whole flow: first add_node ops with tempIds and data, then add_edge ops between the tempIds, at the end perhaps a layout op. Put a source before the nodes that use it.

PLACES. Without x and y each new node gets some free place. So that a flow reads from left to right, give it both: steps 400 apart, clear of what read_canvas shows. Some kinds are larger and need more: a storyboard (script) is 760 wide and 560 high.

TYPES. ${OP_NODE_TYPES.join(', ')}. The text of a prompt or a note goes into data.text.

GENERATING. An image, video or audio node that is added with a prompt is generated at once: don't call generate_media for it. The prompt is data.prompt, else the node's description, else its label, unless that is a placeholder such as "TBD", "New image" or "Placeholder". To generate an existing node again, use generate_media. Settings go into data: aspectRatio ("16:9"), resolution ("1080P"), durationSec, imageCount. Every generation costs the user money.
{"op":"add_node","tempId":"cat","node":{"type":"image","label":"Cat","data":{"prompt":"A grey cat on a roof at dusk"}}}
{"op":"add_node","tempId":"shot","node":{"type":"video","label":"Drone shot","data":{"prompt":"Slow drone shot over the roofs","durationSec":5}}}

SPEECH AND MUSIC. An audio node speaks: its prompt is read aloud, word for word. For music, add a gen_music node with a data.prompt, then call generate_media for it with the modality music. Each song becomes an audio node beside it.

IMAGE TO VIDEO. Add an edge from the image node to the video node: {"op":"add_edge","sourceId":"cat","targetId":"shot"}. The edge is the dependency; never copy the image's URL. If the image is there, it becomes the video's first frame. If it is still being generated, the video waits ("waiting-upstream") and starts by itself. If the source has neither image nor job, the video is made from the text alone, and the answer's notes say so.

UPLOADED FILES, announced in a <vellora:file-attachments> note. To place one, add a node with its URL in data.imageUrl, data.videoUrl or data.audioUrl and no prompt; the notes then say "carries its own asset — placed as-is". To use it as a reference, add an edge from that node to a new node with a prompt. A video node with only an imageUrl is no placement: it generates from that image. Addresses on the web are refused: ask the user to import the file.`

export const proposeCanvasOps = defineTool({
	name: 'propose_canvas_ops',
	description: DESCRIPTION,
	input: {
		summary: text('One line for the user: what the changes do.').default(''),
		// The ops aren't checked here but by `checkCanvasOps`, which also compares them with the board.
		ops: z.array(z.unknown()).default([]).meta(CANVAS_OPS_JSON_SCHEMA),
	},
	async run({ summary, ops: batch }, { canvasId, sessionId, propose }) {
		// A call without `ops` ends here too, because the schema's default turns it into an empty
		// array.
		if (batch.length === 0) return invalid('ops is empty — pass a non-empty CanvasOp array', [EMPTY_HINT])
		const board = await readBoardFile(canvasId)
		const checked = checkCanvasOps(batch, boardIdSets(board))
		if (!checked.ok) {
			// The batch failed the check, so its ops may have any shape, and ids are looked for in
			// its JSON text instead of in certain members. An id also counts as named inside a
			// longer word: `n1` is found in a batch that mentions `n12`.
			const named = JSON.stringify(batch)
			const asked = askedAboutNode({ canvasId, sessionId }, (id) => named.includes(id))
			// A message about a node that a plan asks about takes the place of the general error.
			// The checker's errors are sent in both cases.
			return invalid(asked ?? 'validation failed', checked.errors)
		}

		// From here on the planner's `ops` count, not the agent's batch, and `opCount` below is
		// their number.
		const { ops, orders, chains, notes } = await autoGenerateBatch(checked.ops, board, await readRunners())
		const { tempIds } = checked
		// If this rejects, the error leaves `run`, and the agent gets no plan id.
		const planId = await propose({ ops, summary, tempIds, orders, chains })
		// Spreading `false` adds nothing, so `jobIds` and `notes` are missing when they would be
		// empty. Generations that wait are only counted: one image order and one video chain give
		// one id in `jobIds` and `chains: 1`.
		return succeed({
			ok: true,
			planId,
			opCount: ops.length,
			tempIds,
			...(orders.length > 0 && { jobIds: orders.map(({ jobId }) => jobId) }),
			chains: chains.length,
			...(notes.length > 0 && { notes }),
		})
	},
})

/**
 * Stands below the tool that uses it, which works because `run` is only called once the module has
 * loaded.
 */
const EMPTY_HINT =
	'ops must contain at least one op (add_node / update_node / ...). If you sent ops and they arrived empty, the call was truncated — retry.'

/**
 * Gives both refusals the same form, with the details in `result.errors`.
 */
const invalid = (error: string, errors: unknown[]) => fail(error, { result: { ok: false, errors } })
