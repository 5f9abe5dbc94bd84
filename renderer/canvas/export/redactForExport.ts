/**
 * Finds the query of each URL in a text. The second group is punctuation that follows the URL and belongs to the text.
 */
const QUERY = /(\?[!-~]*?)([).,;\]]*)(?=["'<>`]|[^!-~]|$)/g
const SIGNATURE = /[?&_-](signature|sig|sign|auth_key)=/i

const PATH = /(^|[\s"'(=])(\/[\w.-]+|[a-z]:\\)/i
const SECRET = /api[_-]?key|secret|token|password|passwd|credential|private[_-]?key|auth|session|cookie/i

/**
 * A copy to share with others. Texts in which `PATH` finds a file path are replaced, and fields whose names match
 * `SECRET` are left out.
 */
export const redactForExport = <Value>(value: Value): Value =>
	copyWith(value, {
		text: (text) => {
			const open = withoutSignature(text)
			return open.startsWith('file://') || PATH.test(open) ? '[redacted-path]' : open
		},
		keeps: (key) => !SECRET.test(key),
	})

/**
 * A copy without the signatures in URLs, so that it gives no access to private files. The app signs the URLs again for
 * users who have access to the bucket.
 */
export const withoutSignatures = <Value>(value: Value): Value =>
	copyWith(value, { text: withoutSignature, keeps: () => true })

function withoutSignature(text: string): string {
	return text.replace(QUERY, (whole, query: string, end: string) => (SIGNATURE.test(decoded(query)) ? end : whole))
}

/** Decodes the query, because the signed URL may be an encoded part of another URL. */
function decoded(query: string): string {
	try {
		return decodeURIComponent(query)
	} catch {
		return query
	}
}

interface Copying {
	text(text: string): string
	keeps(key: string): boolean
}

function copyWith<Value>(value: Value, copying: Copying): Value {
	if (typeof value === 'string') return copying.text(value) as Value
	if (Array.isArray(value)) return value.map((item) => copyWith(item, copying)) as Value
	if (!isPlainRecord(value)) return value
	// Drops the expiry time too, because the app doesn't sign URLs again before that time is near.
	const isKept = ([key, item]: [string, unknown]) =>
		copying.keeps(key) && !(key === 'urlExpiresAt' && typeof item === 'number')
	const entries = Object.entries(value).filter(isKept)
	return Object.fromEntries(entries.map(([key, item]) => [key, copyWith(item, copying)])) as Value
}

const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
	typeof value === 'object' && value !== null && [Object.prototype, null].includes(Object.getPrototypeOf(value))
