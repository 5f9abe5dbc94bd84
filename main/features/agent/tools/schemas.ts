import * as z from 'zod'
import type { ObjectSchema } from './agentTool'

/** `text`, `number`, `flag`, `oneOf` and `list` describe an argument of a tool, with a description for agents. */
export const text = (description?: string) => described(z.string(), description)
/** Accepts numbers that are written as text too, because some agents do that. */
export const number = (description?: string) => described(z.coerce.number<number>(), description)
export const flag = (description?: string) => described(z.boolean(), description)
export const oneOf = <const Values extends readonly string[]>(values: Values, description?: string) =>
	described(z.enum(values, { error: (issue) => unknownValue(issue, values) }), description)
export const list = <Item extends z.ZodType>(items: Item, description?: string) =>
	described(z.array(items), description)

const unknownValue = ({ input, path = [] }: { input?: unknown; path?: PropertyKey[] }, known: readonly string[]) =>
	input === undefined ? undefined : `unknown ${String(path.at(-1) ?? 'value')} "${input}" (${known.join(' | ')})`

const described = <Schema extends z.ZodType>(schema: Schema, description?: string): Schema =>
	description ? schema.describe(description) : schema

/** The JSON schema of a tool's successful result. */
export const outputOf = (fields: z.ZodRawShape): ObjectSchema =>
	jsonSchemaOf(z.object({ ok: z.literal(true), ...fields }), 'input')

/** Makes a JSON schema. With `output`, the schema forbids members that it doesn't list. */
export function jsonSchemaOf(schema: z.ZodObject, io: 'input' | 'output'): ObjectSchema {
	const { $schema: _, ...found } = z.toJSONSchema(schema, { io })
	return { required: [], ...found } as ObjectSchema
}

/** Names all problems at once, so that the agent can mend them in one go. */
export const complaintAbout = ({ issues }: z.ZodError): string =>
	issues
		.map(({ path, message }) =>
			path.length === 0 || message.includes(String(path[0])) ? message : `${path.join('.')}: ${message}`,
		)
		.join('; ')

/** Removes members that are `null`, because some agents write `null` for an argument that they leave out. */
export const withoutNulls = (input: Record<string, unknown>): Record<string, unknown> =>
	Object.fromEntries(Object.entries(input).filter(([, value]) => value !== null && value !== undefined))
