/*
 * Defines one canvas edit and a batch of edits as Zod schemas, and derives the TypeScript types
 * from them so that both stay in step. The schemas check only form and limits. Whether a reference
 * names something that exists depends on a board and on the ops before it, so `planOps` decides
 * that.
 */
import * as z from 'zod'
import { BUILTIN_TYPES } from '../canvas/nodeTypes'

/**
 * `CANVAS_OPS_JSON_SCHEMA` offers agents just the kinds in this list, in this order. A kind added
 * only to the `CanvasOp` union would stay unknown to them.
 */
export const CANVAS_OP_KINDS = [
	'add_node',
	'update_node',
	'delete_node',
	'add_edge',
	'delete_edge',
	'move_node',
	'layout',
] as const
export const LAYOUT_KINDS = ['grid', 'dag', 'timeline'] as const
const MAX_BATCH_OPS = 200

/** Publishing needs accounts that only the user picks, so no batch adds such a node. */
export const OP_NODE_TYPES = BUILTIN_TYPES.filter((type) => type !== 'publish')

/** The id of a node or edge, or the temporary id of a node that the batch adds. */
const Reference = z.string().min(1).max(200)
const Coordinate = z.number().min(-100_000).max(100_000)
const Size = z.number().min(40).max(4000)
const Colour = z.string().regex(/^#[0-9a-f]{3,8}$/i, 'expected a hex colour like #3b82f6')

/**
 * Unknown keys are dropped on parsing, while `data` keeps all of its own. A label of blanks passes
 * here, as its length is above zero; `planOps` refuses it.
 */
export const OpNode = z.object({
	type: z.enum(OP_NODE_TYPES),
	label: z.string().min(1).max(200),
	description: z.string().max(4000).optional(),
	x: Coordinate.optional(),
	y: Coordinate.optional(),
	width: Size.optional(),
	height: Size.optional(),
	color: Colour.optional(),
	icon: z.string().max(64).optional(),
	data: z.record(z.string(), z.unknown()).optional(),
	parentId: z.string().max(200).optional(),
})
export type OpNode = z.infer<typeof OpNode>

export const CanvasOp = z.discriminatedUnion('op', [
	z.object({ op: z.literal('add_node'), tempId: Reference, node: OpNode }),
	z.object({ op: z.literal('update_node'), id: Reference, patch: OpNode.partial() }),
	z.object({ op: z.literal('delete_node'), id: Reference }),
	z.object({
		op: z.literal('add_edge'),
		sourceId: Reference,
		targetId: Reference,
		label: z.string().max(200).optional(),
		color: Colour.optional(),
	}),
	z.object({ op: z.literal('delete_edge'), id: Reference }),
	z.object({ op: z.literal('move_node'), id: Reference, x: Coordinate, y: Coordinate }),
	z.object({ op: z.literal('layout'), kind: z.enum(LAYOUT_KINDS) }),
])
export type CanvasOp = z.infer<typeof CanvasOp>

export const CanvasOpBatch = z.array(CanvasOp).max(MAX_BATCH_OPS)
