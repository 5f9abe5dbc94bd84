import { buildSkillStep, findSkill } from './registry'
import type { SkillStep, SkillStepInput } from './skill'

const DEFAULT_ENHANCE_SKILLS = ['scene-categories']

/** What a request for a generation says about skills. */
interface SkillRequest {
	enhance?: boolean | Record<string, unknown>
	skills?: string[]
	skillOptions?: Record<string, Record<string, unknown> | undefined>
	/** How long the result will be, for skills that plan it by the second and aren't told otherwise. */
	durationSec?: number
}

export interface SkillPipeline {
	pipeline: SkillStep[]
	/** The skills' ids, in the order in which they run. */
	appliedSkills: string[]
}

/** Speech reads out whatever stands in its text, and what is a task for a text model tells others nothing. */
const suits = (id: string, modality: SkillStepInput['modality']): boolean =>
	modality !== 'audio' && (modality === 'text' || findSkill(id)?.modality !== 'text')

/**
 * The enhancement first, if it is asked for, then those of the skills asked for that suit what is made; an enhancement
 * alone brings the default ones.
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
