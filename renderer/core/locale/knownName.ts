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

/** Translates the purpose at the end of a model's name, such as `Edit` in `FLUX 3 Klein · Edit`. */
export const modelInWords = (name: string, locale: Locale = readStoredLocale()): string =>
	locale === 'zh-CN' ? name.replace(/(?<= · )\w+$/, (variant) => CHINESE_VARIANTS[variant] ?? variant) : name

/**
 * The translated name of a vendor, model or task, found by its id. The English name of a vendor or model is translated
 * too. Other texts stay as they are.
 */
export function knownName(id: string, locale: Locale = readStoredLocale()): string {
	const task = AI_TASKS.find((task) => task === id)
	if (task) return translateFor(locale, `provider.task.${task}.label`)
	const vendor = vendors.get(id)
	if (!vendor) return modelInWords(modelNames.get(id) ?? id, locale)
	return (locale === 'zh-CN' && vendor.chineseName) || vendor.name
}
