import type { OptionsOf, SkillOptionFields } from './optionFields'

/**
 * Rewrites a prompt by fixed tables: no model, no clock, no chance. The same prompt and options always give the same
 * text, in every process.
 */
export type SkillStep = (input: SkillStepInput) => SkillStepResult | Promise<SkillStepResult>

/** What the steps have decided so far, by name; a key without a value takes an earlier one back. */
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
	/** What the skill is written for. Pickers go by it, pipelines don't. */
	modality: 'text' | 'image' | 'video' | 'music' | '3d'
	/** The options by name, in the order in which they are shown. */
	optionsFields: SkillOptionFields
	/** Whose practice the skill follows. */
	attribution: string | null
	/** The options are checked already; every one may be absent. */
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

/** Lets a skill's step know its options by the types that their fields declare. */
export const defineSkill = <const Fields extends SkillOptionFields>(skill: SkillDefinition<Fields>): PromptSkill => ({
	attribution: null,
	...skill,
	build: (options) => skill.build(options as OptionsOf<Fields>),
})
