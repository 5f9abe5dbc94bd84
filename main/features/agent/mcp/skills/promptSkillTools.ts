/*
 * Gives agents a catalogue of prompt skills and recipes, a way to run prompt skills over a prompt,
 * and a shortcut to the one skill that writes outfit change contracts. The tools that run skills
 * describe their input twice: as JSON Schema for the agent, and as a zod schema that the handler
 * checks before any step is built. A change to one of the two usually needs the same change in the
 * other. Input that fails the check comes back as an error output instead of being thrown.
 */
import * as z from 'zod'
import {
	buildSkillStep,
	findSkill,
	listSkills,
	runSkillPipeline,
	SKILL_IDS,
	SKILL_REQUEST_FIELDS,
	type SkillStepInput,
} from '#skills'
import type { McpTool } from '../mcpMethods'
import { discoverRecipes } from './recipes'
import { invalidArguments, json } from './skillAnswers'
import { skillOptionsJsonSchema } from './skillOptionsJsonSchema'

/**
 * `as const` keeps the literal values that `z.enum` needs for its type, and `satisfies` stops the
 * build if one of them isn't a modality of the skill steps.
 */
const MODALITIES = ['image', 'video', 'audio', 'music', 'text', '3d'] as const satisfies SkillStepInput['modality'][]
const modality = { type: 'string', enum: MODALITIES }

export const listSkillsTool = (dirs: string[]): McpTool => ({
	name: 'list_skills',
	description:
		'Lists the prompt skills, each with its modality and its options, and the recipes for jobs in several steps. Call it before `apply_skills`. Entries of kind "doc" are recipes: read them with `read_skill`.',
	inputSchema: {
		type: 'object',
		properties: {
			modality: { ...modality, description: 'Only the prompt skills for this; recipes are always listed.' },
		},
		additionalProperties: false,
	},
	async handler({ modality }) {
		// Anything but a string counts as no filter. A string that no skill has as its modality
		// leaves just the recipes.
		const prompts = listSkills().filter((skill) => typeof modality !== 'string' || skill.modality === modality)
		const recipes = await discoverRecipes(dirs)
		// The empty default keeps `description` in the reply, because JSON leaves out members that
		// are `undefined`.
		return json({
			skills: [...prompts, ...recipes.map(({ name, description = '' }) => ({ name, kind: 'doc', description }))],
		})
	},
})

const ApplySkillsInput = z.object({
	prompt: z.string().min(1),
	modality: z.enum(MODALITIES),
	skills: z.array(z.enum(SKILL_IDS)).min(1),
	skillOptions: SKILL_REQUEST_FIELDS.skillOptions,
})

export const applySkills: McpTool = {
	name: 'apply_skills',
	description:
		'Runs prompt skills over a prompt, in the given order, and returns the rewritten prompt: each skill sees what the one before has made. Use the result as the prompt of the generation.',
	inputSchema: {
		type: 'object',
		properties: {
			prompt: { type: 'string', description: 'The prompt to rewrite.' },
			modality: { ...modality, description: 'What the prompt is to generate.' },
			skills: {
				type: 'array',
				items: { type: 'string', enum: SKILL_IDS },
				description: 'Ids from `list_skills`, in the order in which they run.',
			},
			skillOptions: skillOptionsJsonSchema(),
		},
		required: ['prompt', 'modality', 'skills'],
		additionalProperties: false,
	},
	async handler(input) {
		const checked = ApplySkillsInput.safeParse(input)
		if (!checked.success) return invalidArguments(checked.error)
		const { prompt, modality, skills: applied, skillOptions } = checked.data
		// Options are looked up by id, so a skill that is listed twice gets two steps with the
		// same options. Options for skills that aren't listed have no effect.
		const steps = applied.map((id) => buildSkillStep(id, skillOptions?.[id]))
		const result = await runSkillPipeline({ prompt, modality }, steps)
		return json({ prompt: result.prompt, applied, ctx: result.ctx ?? {} })
	},
}

/**
 * Taken from the skill's own definition, so the schema for agents and the check below offer the
 * same values. Loading this module throws if the skill is missing. If `mechanism` were no longer
 * an enum, the list would be empty and only calls without a mechanism would pass.
 */
const { mechanism } = findSkill('outfit-transition')!.optionsFields
const mechanisms = mechanism?.kind === 'enum' ? mechanism.values : []

/**
 * Only `userPrompt` gets a default here; other options that are left out reach the step as
 * missing. Fractions are refused, so 5.5 looks give an error.
 */
const ScheduleInput = z.object({
	userPrompt: z.string().default(''),
	mechanism: z.enum(mechanisms).optional(),
	looks: z.int().min(0).max(99).optional(),
	durationSec: z.int().min(1).max(60).optional(),
	switchTimes: z.string().optional(),
})

export const buildTransitionSchedule: McpTool = {
	name: 'build_transition_schedule',
	description:
		'Writes the contract for an outfit change of one single character, with an exact schedule of the switches. The same input always gives the same text. Put the contract unchanged into the prompt of the video node, and never work out switch times by hand.',
	inputSchema: {
		type: 'object',
		properties: {
			userPrompt: {
				type: 'string',
				description: 'The looks and the character; they stand at the end of the contract.',
			},
			mechanism: {
				type: 'string',
				enum: mechanisms,
				description:
					'What carries each switch (default M10). M13: stickers fly in, with six cutouts beside the character.',
			},
			looks: { type: 'number', description: 'How many outfits, 2 to 7 (default 5).' },
			durationSec: { type: 'number', description: 'The length of the video in whole seconds, 4 to 15 (default 8).' },
			switchTimes: {
				type: 'string',
				description:
					'Switch times in seconds, separated by commas: one less than there are looks, or they are spread evenly over the first 82% of the clip.',
			},
		},
		additionalProperties: false,
	},
	async handler(input) {
		const checked = ScheduleInput.safeParse(input)
		if (!checked.success) return invalidArguments(checked.error)
		const { userPrompt, ...options } = checked.data
		const step = buildSkillStep('outfit-transition', options)
		// A single step needs no pipeline, so it is called directly. `userPrompt` is its prompt,
		// and everything else went into its options above.
		const { prompt: contract, ctx } = await step({ prompt: userPrompt, modality: 'video' })
		// `null` keeps the `ctx` member in the reply even if the step returns no details.
		return json({ contract, ctx: ctx?.outfitTransition ?? null })
	},
}
