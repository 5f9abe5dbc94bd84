/*
 * Runs values against small schemas and compares the whole result, including the exact error text
 * with its path.
 */
import { expect, test } from 'vitest'
import { checkSchemaSubset, type Schema } from './checkSchemaSubset'

const shot: Schema = {
	type: 'object',
	properties: { length: { type: 'integer' }, tags: { type: 'array', items: { type: 'string', enum: ['a', 'b'] } } },
	required: ['length'],
}

// Some rows fix what is let through: the undeclared field `other`, an `enum` without a `type`, and
// the type `null`, for which no check exists, so that even 1 passes.
test.each<[unknown, Schema, string | undefined]>([
	[{ length: 2, tags: ['a'], other: true }, shot, undefined],
	[undefined, shot, 'expected object'],
	[[], shot, 'expected object'],
	[{ tags: [] }, shot, 'missing required field "length"'],
	[{ length: 2.5 }, shot, 'length: expected integer'],
	[{ length: 2, tags: 'a' }, shot, 'tags: expected array'],
	[{ length: 2, tags: ['a', 'c'] }, shot, 'tags: items[1]: not in enum'],
	['x', { enum: ['x'] }, undefined],
	[1, { type: 'null' }, undefined],
])('%j against %j: %s', (value, schema, error) => {
	expect(checkSchemaSubset(value, schema)).toEqual(error === undefined ? { ok: true } : { ok: false, error })
})
