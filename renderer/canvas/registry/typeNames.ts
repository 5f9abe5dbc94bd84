import { isBuiltinType } from '#shared'
import { type Locale, translateStored } from '../../core/locale'

/** What a node's type is called in a sentence. */
export const typeDisplayName = (type: string): string =>
	isBuiltinType(type) ? translateStored(`connection.type.${type}`) : type

/** A node's type on small cards and in lists. */
export const typeLabel = (type: string, locale: Locale): string =>
	locale === 'zh-CN' ? typeDisplayName(type) || translateStored('node.type.fallback') : (type || 'node').toUpperCase()
