import { buildSkillStep, findSkill } from './registry'
import type { SkillStep, SkillStepInput } from './skill'

const DEFAULT_ENHANCE_SKILLS = ['scene-categories']

/** What a request for a generation says about skills. */
interface SkillRequest {
	enhance?: boolean | Record<string, unknown>
	skills?: string[]
	skillOptions?: Record<string, Record<string, unknown> | undefined>
	/** The length of the result, for skills that plan it by the second. Their own options can replace it. */
	durationSec?: number
}

export interface SkillPipeline {
	pipeline: SkillStep[]
	/** The skills' ids, in the order in which they run. */
	appliedSkills: string[]
}

/**
 * Whether a skill suits the output. None suits speech, because the voice would read the skill's additions aloud. Skills
 * for texts turn the prompt into a task for a text model, so they suit nothing else.
 */
const suits = (id: string, modality: SkillStepInput['modality']): boolean =>
	modality !== 'audio' && (modality === 'text' || findSkill(id)?.modality !== 'text')

/**
 * Puts the enhancement first, if it is asked for, then the chosen skills that suit the output. If `skills` is
 * `undefined`, the default skills follow the enhancement.
 */
export function buildSkillPipeline(request: SkillRequest, modality: SkillStepInput['modality']): SkillPipeline {
	const { enhance, skills = enhance ? DEFAULT_ENHANCE_SKILLS : [], skillOptions = {}, durationSec } = request
	const steps: { id: string; options: Record<string, unknown> }[] = skills
		.filter((id) => suits(id, modality))
		.map((id) => ({ id, options: { durationSec, ...skillOptions[id] } }))
	if (enhance) steps.unshift({ id: 'enhance-prompt', options: enhance === true ? {} : enhance })
	return {
		pipeline: steps.map(({ id, options }) => buildSkillStep(id, options)),
		appliedSkills: steps.map(({ id }) => id),
	}
}
