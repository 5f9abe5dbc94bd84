import { mapValues } from '#shared'
import { needsReprotect, type ProtectedSecret, protectSecret, unprotectSecret } from '../../core/secrets'

/** Extra request headers by name. Some hold keys, so all their values are kept as secrets. */
export type SecretHeaders = Record<string, ProtectedSecret>

/** Reads stored headers. Earlier releases stored the values as plain text. */
export function readSecretHeaders(stored: unknown): SecretHeaders | undefined {
	if (typeof stored !== 'object' || stored === null) return undefined
	return mapValues(stored as Record<string, ProtectedSecret | string>, (value) =>
		typeof value === 'string' ? { blob: Buffer.from(value, 'utf8').toString('base64'), encrypted: false } : value,
	)
}

export const openHeaders = (headers: SecretHeaders): Record<string, string> =>
	mapValues(headers, ({ blob, encrypted }) => unprotectSecret(blob, encrypted))

/** What pages see: names, and no values. */
export const headerNames = (headers: SecretHeaders): Record<string, string> => mapValues(headers, () => '')

/** Pages don't know the stored values, so an empty value from a page keeps the stored one. */
export const protectHeaders = (given: Record<string, string>, stored: SecretHeaders = {}): SecretHeaders =>
	mapValues(given, (value, name) => (value === '' && stored[name]) || protectSecret(value))

/** Encrypts a secret that was stored as plain text, if that is possible now. */
export const reprotectSecret = (secret: ProtectedSecret): ProtectedSecret =>
	needsReprotect(secret.encrypted) ? protectSecret(unprotectSecret(secret.blob, false)) : secret

export const reprotectHeaders = (headers: SecretHeaders): SecretHeaders => mapValues(headers, reprotectSecret)
