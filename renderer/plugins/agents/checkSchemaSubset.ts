/** A JSON Schema for the arguments of an agent's tool. Keywords that aren't named here are ignored. */
export interface Schema {
	type?: string
	properties?: Record<string, Schema>
	required?: readonly string[]
	items?: Schema
	enum?: readonly unknown[]
	[other: string]: unknown
}

/**
 * A type without an entry here yields `undefined`, not `false`, in `faultOf` and so counts as no
 * fault.
 */
const SCALARS: Record<string, ((value: unknown) => boolean) | undefined> = {
	string: (value) => typeof value === 'string',
	number: (value) => typeof value === 'number',
	boolean: (value) => typeof value === 'boolean',
	integer: Number.isInteger,
}

export type SchemaCheck = { ok: true } | { ok: false; error: string }

export function checkSchemaSubset(value: unknown, schema: Schema): SchemaCheck {
	const error = faultOf(value, schema)
	return error === undefined ? { ok: true } : { ok: false, error }
}

/**
 * Returns the first fault found, or `undefined` if the value fits. It calls itself through the
 * record and list checks, and each level puts its place in front: `not in enum` becomes `items[1]:
 * not in enum`, then `tags: items[1]: not in enum`.
 */
function faultOf(value: unknown, schema: Schema): string | undefined {
	const { type = '', enum: allowed } = schema
	if (type === 'object') return faultOfRecord(value, schema)
	if (type === 'array') return faultOfList(value, schema)
	if (SCALARS[type]?.(value) === false) return `expected ${type}`
	return allowed && !allowed.includes(value) ? 'not in enum' : undefined
}

function faultOfRecord(value: unknown, { required = [], properties = {} }: Schema): string | undefined {
	if (typeof value !== 'object' || value === null || Array.isArray(value)) return 'expected object'
	// Only own fields count, so an inherited name such as `toString` doesn't satisfy `required`.
	const missing = required.find((name) => !Object.hasOwn(value, name))
	if (missing !== undefined) return `missing required field "${missing}"`
	for (const [name, schema] of Object.entries(properties)) {
		// An absent field gives `false` and is skipped, since the check above has already reported
		// the required ones. Fields that `properties` doesn't name are never looked at.
		const fault = Object.hasOwn(value, name) && faultOf((value as Record<string, unknown>)[name], schema)
		if (fault) return `${name}: ${fault}`
	}
	return undefined
}

function faultOfList(value: unknown, { items }: Schema): string | undefined {
	if (!Array.isArray(value)) return 'expected array'
	// Without an `items` schema, the elements may be anything.
	const faults = items ? value.map((item) => faultOf(item, items)) : []
	const index = faults.findIndex((fault) => fault !== undefined)
	return index < 0 ? undefined : `items[${index}]: ${faults[index]}`
}
