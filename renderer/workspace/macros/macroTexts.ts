import type { MacroTemplate } from '../../canvas/macros/macroTemplate'
import type { Locale } from '../../core/locale'
import { dataSaying } from './builtinMacros'
import { CHINESE_CATEGORIES, CHINESE_MACROS } from './chineseMacros'

/** Translates the texts of a built-in template, also those of its nodes and edges. Other templates stay as they are. */
export function macroIn(locale: Locale, macro: MacroTemplate): MacroTemplate {
	const words = locale === 'zh-CN' && macro.builtIn && CHINESE_MACROS[macro.id]
	if (!words) return macro
	const { name, description, tags, nodes, edges = [] } = words
	return {
		...macro,
		name,
		description,
		tags,
		nodes: macro.nodes.map((node, index) => {
			const [label, description, written] = nodes[index]!
			return { ...node, label, description, data: { ...node.data, ...dataSaying(node.type, label, written) } }
		}),
		edges: macro.edges.map((edge, index) => ({ ...edge, label: edges[index] ?? '' })),
	}
}

export const categoryIn = (locale: Locale, category: string): string =>
	(locale === 'zh-CN' && CHINESE_CATEGORIES[category]) || category

/** Whether its name, description or a tag, in either language, holds what was typed. */
export function matchesMacro(macro: MacroTemplate, typed: string): boolean {
	if (typed.trim() === '') return true
	const texts = [macro, macroIn('zh-CN', macro)].flatMap(({ name, description, tags }) => [name, description, ...tags])
	return texts.some((text) => text.toLowerCase().includes(typed.toLowerCase()))
}
