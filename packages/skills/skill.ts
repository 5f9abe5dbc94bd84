import type { OptionsOf, SkillOptionFields } from './optionFields'

/**
 * Rewrites a prompt with fixed tables, and uses no model, time or random numbers. So the same input and options always
 * give the same text.
 */
export type SkillStep = (input: SkillStepInput) => SkillStepResult | Promise<SkillStepResult>

/** What the steps have decided so far. A step sets a key to `undefined` to remove an earlier decision. */
export type SkillContext = Record<string, unknown>

export interface SkillStepInput {
	prompt: string
	ctx?: SkillContext
	modality?: 'text' | 'image' | 'video' | 'audio' | 'music' | '3d'
}

export interface SkillStepResult {
	prompt: string
	ctx?: SkillContext
}

export interface PromptSkill {
	id: string
	name: string
	description: string
	/** Users are offered the skill only for this kind of output. Agents may also use it for others. */
	modality: 'text' | 'image' | 'video' | 'music' | '3d'
	/** The options by name, in the order in which they are shown. */
	optionsFields: SkillOptionFields
	/** The professional practice that the skill follows. */
	attribution: string | null
	/** Expects options of the types that `optionsFields` declares. Each of them may be missing. */
	build(options: Record<string, unknown>): SkillStep
}

type SkillDefinition<Fields extends SkillOptionFields> = Omit<
	PromptSkill,
	'optionsFields' | 'attribution' | 'build'
> & {
	optionsFields: Fields
	attribution?: string
	build(options: OptionsOf<Fields>): SkillStep
}

/** Defines a skill. TypeScript knows the types of the options in `build`, because `optionsFields` declares them. */
export const defineSkill = <const Fields extends SkillOptionFields>(skill: SkillDefinition<Fields>): PromptSkill => ({
	attribution: null,
	...skill,
	build: (options) => skill.build(options as OptionsOf<Fields>),
})
