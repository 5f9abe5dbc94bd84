/*
 * Holds the one list of skills and derives from it the ids, the lookup, the listing without code
 * and the zod fields for requests. A skill added to the list therefore appears in all of them.
 * `buildSkillStep` turns an id and options into a step that can run. The derived constants are
 * computed once, while the module loads, so they have to stand below the list.
 */
import * as z from 'zod'
import { mapValues } from '#shared'
import { optionsSchema } from './optionFields'
import type { PromptSkill, SkillStep } from './skill'
import { audioPrompt } from './steps/audioPrompt'
import { brainstorming } from './steps/brainstorming'
import { cinematicStyle } from './steps/cinematicStyle'
import { designBrief } from './steps/designBrief'
import { enhancePromptSkill } from './steps/enhancePrompt'
import { lighting } from './steps/lighting'
import { motion } from './steps/motion'
import { outfitTransition } from './steps/outfitTransition'
import { sceneCategories } from './steps/sceneCategories'
import { sceneMood } from './steps/sceneMood'
import { sourceLook } from './steps/sourceLook'
import { threeDPrompt } from './steps/threeDPrompt'
import { videoAntiSlop } from './steps/videoAntiSlop'
import { videoCaption } from './steps/videoCaption'
import { videoPrompt } from './steps/videoPrompt'

/** All skills, in the order in which lists show them. */
const SKILL_REGISTRY: readonly PromptSkill[] = [
	brainstorming,
	designBrief,
	enhancePromptSkill,
	sceneCategories,
	sceneMood,
	cinematicStyle,
	videoPrompt,
	lighting,
	motion,
	sourceLook,
	outfitTransition,
	videoAntiSlop,
	videoCaption,
	audioPrompt,
	threeDPrompt,
]

export const SKILL_IDS: readonly string[] = SKILL_REGISTRY.map((skill) => skill.id)

/**
 * The first skill wins if two share an id, whereas `skillsById` would keep the last one, so ids
 * have to be unique.
 */
export const findSkill = (id: string): PromptSkill | undefined => SKILL_REGISTRY.find((skill) => skill.id === id)

export function buildSkillStep(id: string, options: Record<string, unknown> = {}): SkillStep {
	const skill = findSkill(id)
	// Thrown while a step is being built, so a wrong id shows up before that step can run.
	if (!skill) throw new Error(`Unknown skill id "${id}". Registered: ${SKILL_IDS.join(', ')}`)
	// The options aren't checked here. For requests, `SKILL_REQUEST_FIELDS` does that beforehand.
	return skill.build(options)
}

export type ListedSkill = Omit<PromptSkill, 'build'>

/**
 * Leaves out `build`, because a function can't be cloned or written as JSON.
 */
export const listSkills = (): ListedSkill[] => SKILL_REGISTRY.map(({ build: _, ...listed }) => listed)

const skillsById = Object.fromEntries(SKILL_REGISTRY.map((skill) => [skill.id, skill]))

/** The fields for skills in a request: the skills in the order in which they run, and the options of each. */
export const SKILL_REQUEST_FIELDS = {
	skills: z.array(z.enum(SKILL_IDS)).optional(),
	skillOptions: z
		.strictObject(mapValues(skillsById, (skill) => optionsSchema(skill.optionsFields).optional()))
		.optional(),
}
