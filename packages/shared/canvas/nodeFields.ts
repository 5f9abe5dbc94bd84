import { definedOnly } from '../utils'
import type { CanvasNode } from './board'
import type { NodeData } from './nodeData'

export const textOf = (value: unknown): string | undefined =>
	value === undefined || value === null || value === '' ? undefined : String(value)

/** The texts of a list that aren't empty. */
export const textsOf = (value: unknown): string[] =>
	Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string' && item !== '') : []

/** Each text once, empty ones left out. */
export const unique = (texts: readonly (string | undefined)[]): string[] => [
	...new Set(texts.filter((text): text is string => Boolean(text))),
]

/** The node's data with `changes` applied. A key that is set to `undefined` is removed. */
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

/** The part of a request that names the node's skills. Empty for a node without skills. */
export const skillsPayload = (node: Pick<CanvasNode, 'data'>): Partial<NodeSkills> => {
	const chosen = nodeSkills(node)
	return chosen.skills.length > 0 ? chosen : {}
}
