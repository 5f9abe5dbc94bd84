/** Reads the `vellora://` links of web pages. The limits are strict, because anyone can write such a link. */

const MAX_LENGTH = 2048

/** A file that a link asks the app to download. */
export interface DeepLinkTarget {
	url: string
	/** The host of `url`, with the port if there is one. */
	sourceHost: string
	/** What the file's SHA-256 must be, in hexadecimal digits. */
	sha256?: string
}

export interface Attribution {
	utm_source: string
	utm_medium?: string
	utm_campaign?: string
	received_at: string
}

function parse(link: string, host: string): URL | undefined {
	if (!link || link.length > MAX_LENGTH || !URL.canParse(link)) return undefined
	const url = new URL(link)
	return url.protocol === 'vellora:' && url.host === host ? url : undefined
}

export const isAuthDeepLink = (link: string): boolean => parse(link, 'auth') !== undefined

export function parseAttributionDeepLink(link: string, now = new Date()): Attribution | undefined {
	const query = parse(link, 'attribution')?.searchParams
	const source = query?.get('utm_source')?.trim().toLowerCase() ?? ''
	if (!/^[a-z0-9_-]{1,32}$/.test(source)) return undefined
	const detail = (name: string) => {
		const value = query?.get(name)?.trim()
		return value && value.length <= 64 ? value : undefined
	}
	return {
		utm_source: source,
		utm_medium: detail('utm_medium'),
		utm_campaign: detail('utm_campaign'),
		received_at: now.toISOString(),
	}
}

/** Reads a link that adds a template to the canvas. `undefined` for other links. */
export const parseTemplateDeepLink = (link: string) => parseTarget(link, 'open', 'template')

/** Reads a link that installs a plugin. `undefined` for other links. */
export const parseInstallDeepLink = (link: string) => parseTarget(link, 'install', 'url')

function parseTarget(link: string, host: string, parameter: string): DeepLinkTarget | undefined {
	const query = parse(link.trim(), host)?.searchParams
	const address = query?.get(parameter) ?? ''
	if (!query || address.length > MAX_LENGTH || !URL.canParse(address)) return undefined
	const url = new URL(address)
	if (!['http:', 'https:'].includes(url.protocol) || url.username || url.password) return undefined
	const sha256 = query.get('sha256')?.toLowerCase()
	if (sha256 !== undefined && !/^[\da-f]{64}$/.test(sha256)) return undefined
	return { url: url.href, sourceHost: url.host, ...(sha256 && { sha256 }) }
}
