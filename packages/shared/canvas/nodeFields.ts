import { definedOnly } from '../utils'
import type { CanvasNode } from './board'
import type { NodeData } from './nodeData'

export const textOf = (value: unknown): string | undefined =>
	value === undefined || value === null || value === '' ? undefined : String(value)

/** The texts of a list that hold something. */
export const textsOf = (value: unknown): string[] =>
	Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string' && item !== '') : []

/** Each text once, empty ones left out. */
export const unique = (texts: readonly (string | undefined)[]): string[] => [
	...new Set(texts.filter((text): text is string => Boolean(text))),
]

/** The node's data with keys laid over it; a key without a value is removed. */
export const withData = ({ data }: Pick<CanvasNode, 'data'>, changes: NodeData): { data: NodeData } => ({
	data: definedOnly({ ...data, ...changes }),
})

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
