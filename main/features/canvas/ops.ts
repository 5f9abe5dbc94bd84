/*
 * Turns a batch of canvas edits into planned ops, or into a list of errors that point at the
 * faulty entries. The schemas check only shape, length and range; a batch that passes goes on to
 * `planOps` with the board's id sets and a maker of new ids. A malformed one never gets that far,
 * so its errors say nothing about the board.
 */
import { z } from 'zod'
import { type BoardIdSets, type CanvasOp, LAYOUT_KINDS, newUuid, type PlanOpsResult, planOps } from '#shared'

/** What op batches may add; frames come only from wrapping a selection. */
const NODE_TYPES = [
	...['start', 'end', 'process', 'decision', 'database', 'ai', 'note', 'custom', 'prompt', 'image', 'video', 'audio'],
	...['video_composite', 'script', 'asset_library', 'ngrid_image', 'model3d', 'style', 'gen_music', 'uploadAsset'],
	'group',
]

const reference = z.string().min(1).max(200)
const coordinate = z.number().min(-100_000).max(100_000)
const size = z.number().min(40).max(4000)
const color = z.string().regex(/^#[0-9a-f]{3,8}$/i, 'expected a hex colour like #3b82f6')

const nodeSpec = z.object({
	type: z.enum(NODE_TYPES),
	label: z.string().min(1).max(200),
	description: z.string().max(4000).optional(),
	x: coordinate.optional(),
	y: coordinate.optional(),
	width: size.optional(),
	height: size.optional(),
	color: color.optional(),
	icon: z.string().max(64).optional(),
	data: z.record(z.string(), z.unknown()).optional(),
	parentId: z.string().max(200).optional(),
})

/**
 * Zod picks the schema by `op` and drops keys that the schema doesn't list, so a new field of an
 * op is lost until it is added here.
 */
const batchSchema = z
	.array(
		z.discriminatedUnion('op', [
			z.object({ op: z.literal('add_node'), tempId: reference, node: nodeSpec }),
			z.object({ op: z.literal('update_node'), id: reference, patch: nodeSpec.partial() }),
			z.object({ op: z.literal('delete_node'), id: reference }),
			z.object({
				op: z.literal('add_edge'),
				sourceId: reference,
				targetId: reference,
				label: z.string().max(200).optional(),
				color: color.optional(),
			}),
			z.object({ op: z.literal('delete_edge'), id: reference }),
			z.object({ op: z.literal('move_node'), id: reference, x: coordinate, y: coordinate }),
			z.object({ op: z.literal('layout'), kind: z.enum(LAYOUT_KINDS) }),
		]),
	)
	.max(200)

/** Checks a batch of anyone's making against a board: the planned ops, or everything that is wrong with it. */
export function checkCanvasOps(batch: unknown, board: BoardIdSets): PlanOpsResult {
	const parsed = batchSchema.safeParse(batch)
	if (parsed.success) return planOps(parsed.data satisfies CanvasOp[], board, newUuid)
	// Zod's path begins with the position in the batch: `[3, 'node', 'label']` gives index 3 and a
	// message that starts with `3.node.label`. If the batch is no array or has more than 200 ops,
	// the path is empty, hence -1 and `<batch>`.
	const errors = parsed.error.issues.map(({ path, message }) => ({
		index: typeof path[0] === 'number' ? path[0] : -1,
		code: 'malformed' as const,
		message: `${path.join('.') || '<batch>'}: ${message}`,
	}))
	return { ok: false, errors }
}
