/*
 * Builds the JSON schema that tells agents how to write a batch. Small helpers make the field
 * schemas, `op` wraps them into one object schema per kind, and the exported array schema offers
 * these as alternatives. The descriptions matter as much as the types, since they carry rules that
 * the schema itself doesn't express.
 */
import { CANVAS_OP_KINDS, type CanvasOp, LAYOUT_KINDS } from './canvasOp'

/**
 * Without a description the key is left out rather than set to undefined.
 */
const text = (description?: string) => ({ type: 'string', ...(description && { description }) })
const number = { type: 'number' }

/**
 * The types are listed in prose, not as an enum, so this schema doesn't refuse a wrong one;
 * `OpNode` does when the batch is read.
 */
const NODE_TYPE = text(
	'One of: prompt (a text node), image, video, audio, model3d, script, video_composite, note, style, group. ' +
		'There is no "text" type: use prompt.',
)

const NODE_DATA = {
	type: 'object',
	additionalProperties: true,
	description:
		'Settings of the node type. On image, video and audio nodes a {prompt} starts a generation automatically. ' +
		'To place a file the user uploaded, whose URL is announced in a <vellora:file-attachments> note, put that URL in ' +
		'imageUrl, videoUrl or audioUrl and leave out prompt: the node is placed as it is. ' +
		'A video node whose only media is imageUrl takes it as its first frame and still generates. ' +
		'On script nodes {text} is the script body.',
}

/**
 * What the caller describes replaces the bare field of the same name. `data` has no bare form
 * here, so each caller must supply it.
 */
const nodeFields = (described: { type?: object; label?: object; parentId?: object; data: object }) => ({
	type: text(),
	label: text(),
	description: text(),
	x: number,
	y: number,
	width: number,
	height: number,
	color: text(),
	icon: text(),
	parentId: text(),
	...described,
})

/**
 * Fields are required unless named in `optional`: `add_edge` requires `op`, `sourceId` and
 * `targetId`. A misspelt name in `optional` would go unnoticed and leave its field required.
 */
const op = (kind: CanvasOp['op'], fields: Record<string, object>, optional: string[] = []) => ({
	type: 'object',
	// Not every vendor supports `const` in a schema.
	properties: { op: { type: 'string', enum: [kind] }, ...fields },
	required: ['op', ...Object.keys(fields).filter((name) => !optional.includes(name))],
})

/**
 * The record type forces an entry for each kind of the `CanvasOp` union, so a new kind doesn't
 * compile until it is described here.
 */
const OPS: Record<CanvasOp['op'], object> = {
	add_node: op('add_node', {
		tempId: text('Batch-local id; reference it from later ops / edge endpoints.'),
		node: {
			type: 'object',
			properties: nodeFields({
				type: NODE_TYPE,
				label: text('Node name shown on the card.'),
				parentId: text('Parent frame id for nesting (x/y become relative).'),
				data: NODE_DATA,
			}),
			required: ['type', 'label'],
		},
	}),
	update_node: op('update_node', {
		id: text('Node id or a tempId minted earlier in the batch.'),
		patch: {
			type: 'object',
			properties: nodeFields({
				data: {
					type: 'object',
					additionalProperties: true,
					description: "Merged into the node's data bag (prompt, model, ratio, ...).",
				},
			}),
		},
	}),
	delete_node: op('delete_node', { id: text() }),
	add_edge: op(
		'add_edge',
		{
			sourceId: text('Source node id or tempId.'),
			targetId: text('Target node id or tempId.'),
			label: text(),
			color: text(),
		},
		['label', 'color'],
	),
	delete_edge: op('delete_edge', { id: text() }),
	move_node: op('move_node', { id: text(), x: number, y: number }),
	layout: op('layout', { kind: { type: 'string', enum: [...LAYOUT_KINDS] } }),
}

/** The JSON schema of a batch, for agents. It leaves out the limits that `CanvasOpBatch` checks. */
export const CANVAS_OPS_JSON_SCHEMA = {
	type: 'array',
	description: 'Ordered CanvasOp batch. Ops apply in order within one preview/confirm unit.',
	items: { oneOf: CANVAS_OP_KINDS.map((kind) => OPS[kind]) },
}
