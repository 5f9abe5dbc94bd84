import { buildSkillStep } from './registry'
import type { SkillStep } from './skill'

const DEFAULT_ENHANCE_SKILLS = ['scene-categories']

/** What a request for a generation says about skills. */
interface SkillRequest {
	enhance?: boolean | Record<string, unknown>
	skills?: string[]
	skillOptions?: Record<string, Record<string, unknown> | undefined>
}

export interface SkillPipeline {
	pipeline: SkillStep[]
	/** The skills' ids, in the order in which they run. */
	appliedSkills: string[]
}

/** The enhancement first, if it is asked for, then the skills asked for; an enhancement alone brings the default ones. */
export function buildSkillPipeline(request: SkillRequest): SkillPipeline {
	const { enhance, skills = enhance ? DEFAULT_ENHANCE_SKILLS : [], skillOptions = {} } = request
	const steps = skills.map((id) => ({ id, options: skillOptions[id] }))
	if (enhance) steps.unshift({ id: 'enhance-prompt', options: enhance === true ? {} : enhance })
	return {
		pipeline: steps.map(({ id, options }) => buildSkillStep(id, options)),
		appliedSkills: steps.map(({ id }) => id),
	}
}
