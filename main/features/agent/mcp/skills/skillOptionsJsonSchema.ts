/*
 * Translates the option definitions of the prompt skills into JSON Schema, as an object of skills
 * that each hold an object of options. Both levels refuse unknown keys, and neither requires any.
 */
import { mapValues } from '#shared'
import { listSkills, type SkillOptionField } from '#skills'

const optionalFields = (description: string, properties: object) => ({
	type: 'object',
	description,
	properties,
	additionalProperties: false,
})

/** The options of all prompt skills, as agents read them. */
export function skillOptionsJsonSchema(): object {
	// Pairs of id and schema, which `Object.fromEntries` turns into the properties below.
	const skills = listSkills().map(({ id, name, optionsFields }) => [
		id,
		optionalFields(`Options for "${name}".`, mapValues(optionsFields, optionFieldJsonSchema)),
	])
	return optionalFields('Per-skill options, keyed by skill id. Every entry is optional.', Object.fromEntries(skills))
}

/** Members that are `undefined` disappear when the schema is sent as JSON. */
export function optionFieldJsonSchema(field: SkillOptionField): object {
	// Renamed because `default` is a reserved word and can't name a variable.
	const { description, default: preset } = field
	switch (field.kind) {
		case 'enum':
			return { type: 'string', enum: field.values, description, default: preset }
		case 'enum-array':
			return { type: 'array', items: { type: 'string', enum: field.values }, description }
		case 'enum-number':
			return { type: 'number', enum: field.values, description, default: preset }
		case 'number':
			return { type: 'number', description, minimum: field.min, maximum: field.max, default: preset }
		// These two kinds have the same names as their JSON Schema types, so `kind` serves as
		// `type`.
		case 'boolean':
		case 'string':
			return { type: field.kind, description, default: preset }
	}
}
