/*
 * Describes a skill's options as plain data and derives two things from it: TypeScript types for
 * the code that reads the options, and zod schemas that check them at run time. `optionsSchema`
 * makes an object schema out of one field schema per name. A new kind of field has to be
 * considered in the union, in `ValueOf` and in the switch alike.
 */
import * as z from 'zod'
import { mapValues } from '#shared'

interface FieldOf<Kind extends string, Value> {
	kind: Kind
	/** Only shown to users. Validation doesn't fill it in, because each skill applies its own default. */
	default?: Value
	description: string
}

export type SkillOptionField =
	| (FieldOf<'enum', string> & { values: readonly string[] })
	| (FieldOf<'enum-array', readonly string[]> & { values: readonly string[] })
	| (FieldOf<'enum-number', number> & { values: readonly number[] })
	| (FieldOf<'number', number> & { min?: number; max?: number })
	| FieldOf<'boolean', boolean>
	| FieldOf<'string', string>

export type SkillOptionFields = Readonly<Record<string, SkillOptionField>>

/**
 * The array kind is tested first, because it has `values` too and would otherwise count as a
 * single choice. What is left at the end is a string.
 */
type ValueOf<Field> = Field extends { kind: 'enum-array'; values: readonly (infer Value)[] }
	? readonly Value[]
	: Field extends { values: readonly (infer Value)[] }
		? Value
		: Field extends { kind: 'number' }
			? number
			: Field extends { kind: 'boolean' }
				? boolean
				: string

export type OptionsOf<Fields> = { [Name in keyof Fields]?: ValueOf<Fields[Name]> }

/** Checks one option's value. */
export function optionFieldSchema(field: SkillOptionField): z.ZodType {
	switch (field.kind) {
		case 'enum':
			return z.enum(field.values)
		case 'enum-array':
			return z.array(z.enum(field.values))
		case 'enum-number':
			// `z.enum` takes texts, so permitted numbers go into a literal schema with several
			// values.
			return z.literal(field.values)
		case 'number':
			// A missing bound becomes an infinite one, which excludes no number.
			return z
				.number()
				.min(field.min ?? -Infinity)
				.max(field.max ?? Infinity)
		case 'boolean':
			return z.boolean()
		case 'string':
			return z.string()
	}
}

/** Checks a skill's options, all of them optional; unknown names are dropped. */
export const optionsSchema = (fields: SkillOptionFields) =>
	z.object(mapValues(fields, (field) => optionFieldSchema(field).optional()))
