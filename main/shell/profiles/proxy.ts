import type { ProxySettings } from '../systemProxy'
import type { DrivenPage } from './webPage'

const read = (address: string): URL | undefined => {
	const text = address.includes('://') ? address : `http://${address}`
	return URL.canParse(text) ? new URL(text.replace(/^socks5h?:/, 'socks5:')) : undefined
}

/** The arguments that make a browser use these proxies instead of those in the system's settings. */
export function proxyArgs({ http = '', https = '', except = '' }: ProxySettings): string[] {
	const servers = Object.entries({ http, https }).flatMap(([kind, address]) => {
		const proxy = read(address)
		return proxy ? [`${kind}=${proxy.protocol}//${proxy.host}`] : []
	})
	// A domain includes its subdomains.
	const direct = except.split(/[\s,;]+/).flatMap((host) => {
		const domain = host.replace(/^\*?\./, '')
		return /^[\w-]+(\.[a-z][\w-]*)+$/i.test(domain) ? [domain, `*.${domain}`] : domain || []
	})
	return servers.length > 0 ? [`--proxy-server=${servers.join(';')}`, `--proxy-bypass-list=${direct.join(';')}`] : []
}

/**
 * Answers the proxy when it asks for a login, because the user couldn't do that in a hidden page. For that, all
 * requests of the page have to be intercepted and continued.
 */
export async function logInAtProxy(page: DrivenPage, { http = '', https = '' }: ProxySettings): Promise<void> {
	const { username, password } = read(https) ?? read(http) ?? {}
	if (!username) return
	const login = { username: decodeURIComponent(username), password: decodeURIComponent(password ?? '') }
	page.listen(({ method, params }) => {
		const { requestId, authChallenge } = params
		if (method === 'Fetch.requestPaused') page.call('Fetch.continueRequest', { requestId }).catch(() => {})
		if (method !== 'Fetch.authRequired') return
		const isProxy = authChallenge.source === 'Proxy'
		const authChallengeResponse = isProxy ? { response: 'ProvideCredentials', ...login } : { response: 'Default' }
		page.call('Fetch.continueWithAuth', { requestId, authChallengeResponse }).catch(() => {})
	})
	await page.call('Fetch.enable', { handleAuthRequests: true })
}
