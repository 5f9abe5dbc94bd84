import * as z from 'zod'
import type { CanvasEdge, CanvasNode, Layer } from '#shared'

const requiredText = z.string().min(1)
const port = z.enum(['top', 'right', 'bottom', 'left']).optional()

const nodeSchema = z.looseObject({
	id: requiredText,
	type: requiredText,
	label: z.string(),
	layerId: z.string(),
	x: z.number(),
	y: z.number(),
	width: z.number(),
	height: z.number(),
	parentId: z.string().optional(),
	collapsed: z.boolean().optional(),
})

const edgeSchema = z.looseObject({
	id: requiredText,
	sourceId: requiredText,
	targetId: requiredText,
	sourcePort: port,
	targetPort: port,
})

const layerSchema = z.looseObject({
	id: requiredText,
	name: z.string(),
	color: z.string(),
	visible: z.boolean(),
	locked: z.boolean(),
})

/** Checks a list and returns the list itself, because a parsed copy would have its keys in another order. */
const checkedList = <Item>(item: z.ZodType) => {
	const list = z.array(item)
	return z.custom<Item[]>().check((context) => {
		const issues = list.safeParse(context.value).error?.issues ?? []
		for (const issue of issues) context.issues.push({ ...issue, input: context.value } as z.core.$ZodRawIssue)
	})
}

/** What pages may store. Nodes, edges and layers keep keys that are not named here; the board itself does not. */
export const boardFields = {
	nodes: checkedList<CanvasNode>(nodeSchema),
	edges: checkedList<CanvasEdge>(edgeSchema),
	layers: checkedList<Layer>(layerSchema),
	activeLayerId: z.string().optional(),
	viewport: z.object({ x: z.number(), y: z.number(), zoom: z.number().min(0.01).max(20) }).optional(),
}

const listChanges = <List extends z.ZodType>(set: List) =>
	z.object({ set, removed: z.array(z.string()), order: z.array(z.string()).optional() })

/** The changes of a board. Each list has its new and changed items, the ids of removed ones, and its order. */
export const boardChangeFields = {
	...boardFields,
	nodes: listChanges(boardFields.nodes),
	edges: listChanges(boardFields.edges),
	layers: listChanges(boardFields.layers),
}

type Test = (value: unknown) => boolean

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null
const isId: Test = (value) => typeof value === 'string' || typeof value === 'number'
const isListOf =
	(test: Test): Test =>
	(value) =>
		Array.isArray(value) && value.every(test)

/** The fields of a stored board that a save keeps, with a test for each. An edge without both ends can't be drawn. */
const STORED_FIELDS: Record<string, Test> = {
	nodes: isListOf(isRecord),
	edges: isListOf((edge) => isRecord(edge) && isId(edge.sourceId) && isId(edge.targetId)),
	layers: isListOf(isRecord),
	activeLayerId: () => true,
	viewport: () => true,
	updatedAt: () => true,
}

/**
 * Whether a board has only the `STORED_FIELDS`, with valid values. A board of a newer version may have more, which a
 * save would drop. The schemas above aren't used, because they are slow on large boards.
 */
export const savesWhole = (board: unknown): boolean =>
	board === null ||
	(isRecord(board) && Object.entries(board).every(([key, value]) => STORED_FIELDS[key]?.(value) ?? false))
