import type { ListedSkill, SkillOptionField } from '#skills'
import { useLocale } from '../../core/locale'
import { CHINESE_SKILLS, type SkillTexts } from './chineseSkills'

export interface OptionLook {
	name: string
	description: string
	/** How one of its values is called. */
	nameOf(value: string | number): string
}

/** What skills and their options are called in the window's language. One that isn't translated speaks for itself. */
export function useSkillTexts() {
	const { locale } = useLocale()
	const translated = locale === 'zh-CN' ? CHINESE_SKILLS : {}
	return {
		skillTexts: (skill: ListedSkill): Pick<SkillTexts, 'name' | 'description'> => translated[skill.id] ?? skill,
		optionTexts(skillId: string, option: string, field: SkillOptionField): OptionLook {
			const [name = option, description = field.description, values = {}] = translated[skillId]?.options[option] ?? []
			return { name, description, nameOf: (value) => values[value] ?? String(value) }
		},
	}
}
