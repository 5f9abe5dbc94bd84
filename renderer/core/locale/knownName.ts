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

/** What people call a vendor, a model or a task that is named by its id or in English; everything else stays as it is. */
export function knownName(id: string, locale: Locale = readStoredLocale()): string {
	const task = AI_TASKS.find((task) => task === id)
	if (task) return translateFor(locale, `provider.task.${task}.label`)
	const vendor = vendors.get(id)
	if (!vendor) return modelNames.get(id) ?? id
	return (locale === 'zh-CN' && vendor.chineseName) || vendor.name
}
