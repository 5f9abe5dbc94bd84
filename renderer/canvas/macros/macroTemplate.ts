import * as z from 'zod'
import { newNodeId } from '#shared'

const text = z.string().optional().catch(undefined)
const numberOr = (usual: number) => z.number().catch(usual)
const sizeOr = (usual: number) => z.number().positive().catch(usual)

/** A list without the entries that don't fit. */
const listOf = <Item extends z.ZodType>(item: Item) =>
	z
		.array(z.unknown())
		.catch([])
		.transform((list) => list.flatMap((entry) => item.safeParse(entry).data ?? []) as z.output<Item>[])

const MacroNode = z.object({
	tempId: z
		.string()
		.min(1)
		.catch(() => newNodeId()),
	/** The group or frame of the template that the node lies in. */
	parentTempId: text,
	type: z.string().catch('custom'),
	label: text,
	/** The name that the user has given the node. It is shown in place of the label. */
	name: text,
	description: text,
	/** Measured from the upper left corner of the template, or of its group. */
	relX: numberOr(0),
	relY: numberOr(0),
	width: sizeOr(240),
	height: sizeOr(120),
	color: text,
	borderColor: text,
	icon: text,
	/** The node's settings. They aren't checked, so a template from somewhere else may have anything here. */
	data: z.record(z.string(), z.unknown()).optional().catch(undefined),
})
export type MacroNode = z.output<typeof MacroNode>

const port = z.enum(['top', 'right', 'bottom', 'left']).optional().catch(undefined)
const MacroEdge = z.object({
	sourceTempId: z.string(),
	targetTempId: z.string(),
	sourcePort: port,
	targetPort: port,
	label: text,
	color: text,
	style: z.enum(['curved', 'straight']).optional().catch(undefined),
	animated: z.boolean().optional().catch(undefined),
})

/** A reusable piece of a board. Templates are also imported from files, so any field may be missing or wrong. */
const MacroTemplate = z.object({
	id: z.string().catch(''),
	name: z.string().catch(''),
	description: z.string().catch(''),
	category: z.string().catch(''),
	author: text,
	tags: listOf(z.string()),
	builtIn: z.boolean().catch(false),
	createdAt: numberOr(0),
	nodes: listOf(MacroNode),
	edges: listOf(MacroEdge),
	/** The box around the nodes, in a template made from a group. */
	group: z
		.looseObject({ label: z.string().catch(''), width: sizeOr(400), height: sizeOr(300), bgColor: text })
		.optional()
		.catch(undefined),
})

export type MacroTemplate = z.output<typeof MacroTemplate>

export const MACRO_CATEGORIES = [
	'Custom Macros',
	'AI Short Video',
	'Storytelling',
	'Audio & Voice',
	'Agent Workflows',
] as const

/** Reads a template and fills in what is missing. `undefined` if the value has no list of nodes. */
export function readMacro(value: unknown): MacroTemplate | undefined {
	const hasNodes = Array.isArray((value as { nodes?: unknown } | null | undefined)?.nodes)
	const template = hasNodes ? MacroTemplate.safeParse(value).data : undefined
	if (!template) return undefined
	const ids = new Set(template.nodes.map(({ tempId }) => tempId))
	const edges = template.edges.filter(
		({ sourceTempId, targetTempId }) => ids.has(sourceTempId) && ids.has(targetTempId),
	)
	return { ...template, edges }
}

/** A copy of a node's data, without the state of the node's last generation. */
export function withoutRun(data: Record<string, unknown>): Record<string, unknown> {
	const { status, jobId, failedJobId, requestMark, error, lastRun, ...kept } = structuredClone(data)
	return kept
}
