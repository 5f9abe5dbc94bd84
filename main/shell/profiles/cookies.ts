export interface StoredCookie {
	name: string
	value: string
	/** Begins with a dot when the cookie goes to the hosts below it too. */
	domain: string
	path: string
	secure: boolean
}

/** The `Cookie` header for an address, made of those cookies that belong to it. Empty if there are none. */
export const cookieHeader = (cookies: readonly StoredCookie[], address: string): string => {
	const { hostname, pathname, protocol } = new URL(address)
	const isFor = ({ domain, path, secure }: StoredCookie) =>
		(domain.startsWith('.') ? `.${hostname}`.endsWith(domain) : hostname === domain) &&
		(pathname === path || pathname.startsWith(path.endsWith('/') ? path : `${path}/`)) &&
		(!secure || protocol === 'https:')
	return cookies
		.filter(isFor)
		.map(({ name, value }) => (name ? `${name}=${value}` : value))
		.join('; ')
}

/** Converts a `Set-Cookie` header for the browser's `Storage.setCookies`. `undefined` if it sets no cookie. */
export function readSetCookie(line: string, url: string): Record<string, unknown> | undefined {
	const [pair = '', ...rest] = line.split(';')
	const [name, value] = cut(pair)
	if (!name) return undefined
	const attributes = new Map(rest.map(cut).map(([key, value]) => [key.toLowerCase(), value]))
	const sameSite = attributes.get('samesite')?.toLowerCase()
	const path = attributes.get('path')
	return {
		name,
		value,
		url,
		domain: attributes.get('domain') || undefined,
		path: path?.startsWith('/') ? path : undefined,
		secure: attributes.has('secure'),
		httpOnly: attributes.has('httponly'),
		sameSite: ['Strict', 'Lax', 'None'].find((way) => way.toLowerCase() === sameSite),
		expires: expiryOf(attributes),
	}
}

function cut(part: string): [name: string, value: string] {
	const at = part.indexOf('=')
	return at < 0 ? [part.trim(), ''] : [part.slice(0, at).trim(), part.slice(at + 1).trim()]
}

/** In seconds since 1970. `undefined` for a cookie without an end date. */
function expiryOf(attributes: ReadonlyMap<string, string>): number | undefined {
	const maxAge = attributes.get('max-age')
	if (maxAge && /^-?\d+$/.test(maxAge)) return Date.now() / 1000 + Number(maxAge)
	const expires = Date.parse(attributes.get('expires') ?? '')
	// At least 1, because the browser takes 0 for a cookie without an end date.
	return Number.isNaN(expires) ? undefined : Math.max(1, expires / 1000)
}
