import type { CanvasNode } from '#shared'

export type NodeData = Record<string, unknown>

export const textOf = (value: unknown): string | undefined =>
	value === undefined || value === null || value === '' ? undefined : String(value)

/** The node's data with keys laid over it; a key without a value is removed. */
export function withData({ data }: Pick<CanvasNode, 'data'>, changes: NodeData): { data: NodeData } {
	const entries = Object.entries({ ...data, ...changes }).filter(([, value]) => value !== undefined)
	return { data: Object.fromEntries(entries) }
}

/** What the node asks for: its prompt, else its description, else its label. */
export const nodePrompt = ({ data, description, label }: CanvasNode): string =>
	textOf(data?.prompt) ?? (description || label || '')

export interface NodeSkills {
	skills: string[]
	skillOptions: Record<string, Record<string, unknown>>
}

export function nodeSkills({ data = {} }: Pick<CanvasNode, 'data'>): NodeSkills {
	const { skills, skillOptions } = data
	return {
		skills: Array.isArray(skills) ? skills : [],
		skillOptions: typeof skillOptions === 'object' && skillOptions ? (skillOptions as NodeSkills['skillOptions']) : {},
	}
}

/** Spread into a request; a node without skills sends nothing of them. */
export const skillsPayload = (node: Pick<CanvasNode, 'data'>): Partial<NodeSkills> => {
	const chosen = nodeSkills(node)
	return chosen.skills.length > 0 ? chosen : {}
}
