import { RECORDS } from '#vendors'
import { type Locale, readStoredLocale } from './storedLocale'

const modelNames = new Map(
	Object.values(RECORDS).flatMap(({ models }) => models.map(({ id, name }) => [id, name] as const)),
)

/** What people call a vendor or a model that a message names by its id; everything else stays as it is. */
export function knownName(id: string, locale: Locale = readStoredLocale()): string {
	const vendor = Object.hasOwn(RECORDS, id) ? RECORDS[id] : undefined
	if (!vendor) return modelNames.get(id) ?? id
	return (locale === 'zh-CN' && vendor.chineseName) || vendor.name
}
