import type { ListedSkill, SkillOptionField } from '#skills'
import { useLocale } from '../../core/locale'
import { CHINESE_SKILLS, type SkillTexts } from './chineseSkills'

export interface OptionLook {
	name: string
	description: string
	/** How one of its values is called. */
	nameOf(value: string | number): string
}

/** Descriptions for users. The own descriptions of these skills are written for agents. */
const PLAIN_DESCRIPTIONS: Readonly<Record<string, string>> = {
	'video-prompt': 'Plan the shot as a director would: size, angle, lens, movement, and what must stay the same.',
	'outfit-transition':
		'One person changes clothes in the same place at set moments, each time through a movement that can be seen.',
}

/**
 * The names and descriptions of skills and their options, in the user's language. They are in English if there is no
 * translation.
 */
export function useSkillTexts() {
	const { locale } = useLocale()
	const translated = locale === 'zh-CN' ? CHINESE_SKILLS : {}
	return {
		skillTexts: (skill: ListedSkill): Pick<SkillTexts, 'name' | 'description'> =>
			translated[skill.id] ?? { ...skill, description: PLAIN_DESCRIPTIONS[skill.id] ?? skill.description },
		optionTexts(skillId: string, option: string, field: SkillOptionField): OptionLook {
			const [name = option, description = field.description, values = {}] = translated[skillId]?.options[option] ?? []
			return { name, description, nameOf: (value) => values[value] ?? String(value) }
		},
	}
}
