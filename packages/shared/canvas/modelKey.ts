import type { CanvasNode } from './board'

/** One text for a provider and its model, as nodes store it: "openai::gpt-6-luna". */
export type ModelKey = `${string}::${string}`

export interface ModelRef {
	providerId: string
	modelId: string
}

export const isSameModel = (a: Partial<ModelRef> | undefined, b: Partial<ModelRef> | undefined): boolean =>
	a?.providerId === b?.providerId && a?.modelId === b?.modelId

export const modelKey = (providerId: string, modelId: string): ModelKey => `${providerId}::${modelId}`

export function parseModelKey(key: unknown): ModelRef | undefined {
	if (typeof key !== 'string') return undefined
	// A model id may itself hold "::".
	const [providerId, ...rest] = key.split('::')
	const modelId = rest.join('::')
	return providerId && modelId ? { providerId, modelId } : undefined
}

/** The provider and the model that a node uses. Older nodes store them in two fields, and may have only one of them. */
export function nodeModelRef({ data }: Pick<CanvasNode, 'data'>): Partial<ModelRef> {
	const { genModelKey, providerId, model } = data ?? {}
	return parseModelKey(genModelKey) ?? { providerId: nonEmpty(providerId), modelId: nonEmpty(model) }
}

const nonEmpty = (value: unknown) => (typeof value === 'string' && value ? value : undefined)
