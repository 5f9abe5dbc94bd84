import { buildSkillStep, type SkillStep } from '#skills'
import type { ImageGeneration } from './requests'

const DEFAULT_ENHANCE_SKILLS = ['scene-categories']

export interface SkillPipeline {
	pipeline: SkillStep[]
	/** The skills' ids, in the order in which they run. */
	appliedSkills: string[]
}

/** The enhancement first, if it is asked for, then the skills asked for; an enhancement alone brings the default ones. */
export function buildSkillPipeline(
	request: Pick<ImageGeneration, 'enhance' | 'skills' | 'skillOptions'>,
): SkillPipeline {
	const { enhance, skills = enhance ? DEFAULT_ENHANCE_SKILLS : [], skillOptions = {} } = request
	const steps = skills.map((id) => ({ id, options: skillOptions[id] }))
	if (enhance) steps.unshift({ id: 'enhance-prompt', options: enhance === true ? {} : enhance })
	return {
		pipeline: steps.map(({ id, options }) => buildSkillStep(id, options)),
		appliedSkills: steps.map(({ id }) => id),
	}
}
