import { AI_TASKS } from '#shared'
import { RECORDS } from '#vendors'
import { type Locale, readStoredLocale } from './storedLocale'
import { translateFor } from './translate'

const modelNames = new Map(
	Object.values(RECORDS).flatMap(({ models }) => models.map(({ id, name }) => [id, name] as const)),
)

const vendors = new Map(
	Object.entries(RECORDS).flatMap(([id, record]) => [[record.name, record] as const, [id, record]]),
)

const CHINESE_VARIANTS: Readonly<Record<string, string>> = { Image: '图片', References: '参考图', Edit: '编辑' }

/** A model's name; where one of them is for a special purpose, its record says so after a dot. */
export const modelInWords = (name: string, locale: Locale = readStoredLocale()): string =>
	locale === 'zh-CN' ? name.replace(/(?<= · )\w+$/, (variant) => CHINESE_VARIANTS[variant] ?? variant) : name

/** What people call a vendor, a model or a task that is named by its id or in English; everything else stays as it is. */
export function knownName(id: string, locale: Locale = readStoredLocale()): string {
	const task = AI_TASKS.find((task) => task === id)
	if (task) return translateFor(locale, `provider.task.${task}.label`)
	const vendor = vendors.get(id)
	if (!vendor) return modelInWords(modelNames.get(id) ?? id, locale)
	return (locale === 'zh-CN' && vendor.chineseName) || vendor.name
}
