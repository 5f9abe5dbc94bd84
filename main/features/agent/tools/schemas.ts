import type { ObjectSchema } from './agentTool'

/** Short ways to write the schemas that agents read. */
export const text = (description?: string) => ({ type: 'string', ...(description && { description }) })
export const number = (description?: string) => ({ type: 'number', ...(description && { description }) })
export const flag = (description?: string) => ({ type: 'boolean', ...(description && { description }) })
export const oneOf = (values: readonly string[], description?: string) => ({ ...text(description), enum: [...values] })
export const list = (items: object, description?: string) => ({
	type: 'array',
	items,
	...(description && { description }),
})

/** The input of a tool: nothing else may be given. */
export const inputOf = (properties: Record<string, object> = {}, required: string[] = []): ObjectSchema => ({
	type: 'object',
	properties,
	required,
	additionalProperties: false,
})

/** What a tool answers when all went well. */
export const outputOf = (properties: Record<string, object>, required: string[]): ObjectSchema => ({
	type: 'object',
	properties: { ok: { type: 'boolean', const: true }, ...properties },
	required: ['ok', ...required],
})

/** A record within an answer. */
export const record = (properties: Record<string, object>, required: string[]): ObjectSchema => ({
	type: 'object',
	properties,
	required,
})
