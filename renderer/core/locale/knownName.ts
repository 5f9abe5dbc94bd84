import { AI_TASKS } from '#shared'
import { RECORDS } from '#vendors'
import { type Locale, readStoredLocale } from './storedLocale'
import { translateFor } from './translate'

const modelNames = new Map(
	Object.values(RECORDS).flatMap(({ models }) => models.map(({ id, name }) => [id, name] as const)),
)

/** What people call a vendor, a model or a task that a message names by its id; everything else stays as it is. */
export function knownName(id: string, locale: Locale = readStoredLocale()): string {
	const task = AI_TASKS.find((task) => task === id)
	if (task) return translateFor(locale, `provider.task.${task}.label`)
	const vendor = Object.hasOwn(RECORDS, id) ? RECORDS[id] : undefined
	if (!vendor) return modelNames.get(id) ?? id
	return (locale === 'zh-CN' && vendor.chineseName) || vendor.name
}
