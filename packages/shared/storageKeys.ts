/** Object keys of cloud storage: segments joined by "/"; a prefix is empty or ends in "/". */

const MAX_KEY_LENGTH = 1024
const MAX_FOLDER_NAME_LENGTH = 100

const withoutTrailingSlashes = (text: string): string => text.replace(/\/+$/, '')
const isDotSegment = (segment: string): boolean => segment === '.' || segment === '..'

export function normalizeEndpoint(endpoint: string): { host: string; secure: boolean } {
	const text = endpoint.trim()
	const host = withoutTrailingSlashes(text.replace(/^https?:\/\//i, '')).trim()
	return { host, secure: !/^http:\/\//i.test(text) }
}

export function normalizeRootPrefix(prefix?: string): string {
	const inner = withoutTrailingSlashes((prefix ?? '').trim().replace(/^\/+/, ''))
	return inner && `${inner}/`
}

export function joinKey(prefix: string, name: string): string {
	const folder = prefix === '' || prefix.endsWith('/') ? prefix : `${prefix}/`
	return folder + name.replace(/^\/+/, '')
}

export const basename = (key: string): string => withoutTrailingSlashes(key).split('/').at(-1) ?? ''

/**
 * For "a/b/" the trailing slash goes first, so the result is "a/" and not the folder itself.
 * Without a slash, `lastIndexOf` gives -1 and the slice is empty.
 */
export function parentPrefix(key: string): string {
	const trimmed = withoutTrailingSlashes(key)
	return trimmed.slice(0, trimmed.lastIndexOf('/') + 1)
}

/** The extension in lower case, without the dot. Empty for a name without one, and for dot files such as ".env". */
export function fileExt(name: string): string {
	const dot = name.lastIndexOf('.')
	return dot > 0 ? name.slice(dot + 1).toLowerCase() : ''
}

export function isValidFolderName(name: string): boolean {
	const trimmed = name.trim()
	return trimmed !== '' && trimmed.length <= MAX_FOLDER_NAME_LENGTH && !/[/\\]/.test(trimmed) && !isDotSegment(trimmed)
}

export const isSafeKey = (key: string): boolean =>
	key !== '' &&
	key.length <= MAX_KEY_LENGTH &&
	!key.startsWith('/') &&
	!/[\\\0]/.test(key) &&
	!key.split('/').some(isDotSegment)

/**
 * The check comes before the joining, so that no ".." segment can lead out of the root.
 * `rootPrefix` must be empty or end in "/", since nothing is put between the two.
 */
export function confineToRoot(rootPrefix: string, key: string): string {
	if (!isSafeKey(key)) throw new Error(`Invalid object key: ${key}`)
	return rootPrefix + key
}

/**
 * Makes one candidate and doesn't look it up in `taken`. Only the last dot counts: "a.tar.gz" with
 * the suffix 2 becomes "a.tar-2.gz".
 */
export function uniqueName(name: string, taken: ReadonlySet<string>, suffix: string | number): string {
	if (!taken.has(name)) return name
	const dot = name.lastIndexOf('.')
	return dot > 0 ? `${name.slice(0, dot)}-${suffix}${name.slice(dot)}` : `${name}-${suffix}`
}

/**
 * Encodes segment by segment so that the slashes survive: "a b/c#.png" becomes "a%20b/c%23.png".
 */
export const encodeKeyForUrl = (key: string): string => key.split('/').map(encodeURIComponent).join('/')
