import type { StylePreset } from '#shared'
import { type Locale, type TextKey, translateFor } from '../../core/locale'
import { CHINESE_STYLES } from './chineseStyles'

const CATEGORY_LABELS: Record<string, TextKey> = {
	realistic: 'style.category.realistic',
	animation: 'style.category.animation',
	painting: 'style.category.painting',
	'asian-traditional': 'style.category.asianTraditional',
	genre: 'style.category.genre',
	stylized: 'style.category.stylized',
	custom: 'style.category.custom',
}
export const KNOWN_STYLE_CATEGORIES = Object.keys(CATEGORY_LABELS)

/** The name of a category. Those that the user has added aren't translated. */
export function styleCategoryLabel(category: string, locale: Locale): string {
	const label = CATEGORY_LABELS[category]
	return label ? translateFor(locale, label) : category
}

/** The style as it is shown and put on the canvas. The name and description of built-in styles are translated. */
export function styleIn(locale: Locale, style: StylePreset): StylePreset {
	const [name, description] = (locale === 'zh-CN' && style.builtin && CHINESE_STYLES[style.id]) || []
	return name ? { ...style, name, description } : style
}

/** Whether the style's name, description, category, tags or prompt, in either language, holds what was typed. */
export function matchesStyle(style: StylePreset, typed: string): boolean {
	const query = typed.trim().toLowerCase()
	if (!query) return true
	const { category, nameEn, tags = [], positivePrompt } = style
	const named = (['zh-CN', 'en-US'] as const).flatMap((locale) => {
		const { name, description } = styleIn(locale, style)
		return [name, description, styleCategoryLabel(category, locale)]
	})
	return [...named, nameEn, category, ...tags, positivePrompt].some((text) => text?.toLowerCase().includes(query))
}
