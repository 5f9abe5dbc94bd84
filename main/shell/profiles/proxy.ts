import type { ProxySettings } from '../systemProxy'
import type { DrivenPage } from './webPage'

const read = (address: string): URL | undefined => {
	const text = address.includes('://') ? address : `http://${address}`
	return URL.canParse(text) ? new URL(text.replace(/^socks5h?:/, 'socks5:')) : undefined
}

/** Browsers look for a proxy in the system's settings alone: these go before them. */
export function proxyArgs({ http = '', https = '', except = '' }: ProxySettings): string[] {
	const servers = Object.entries({ http, https }).flatMap(([kind, address]) => {
		const proxy = read(address)
		return proxy ? [`${kind}=${proxy.protocol}//${proxy.host}`] : []
	})
	// A domain stands for all below it too.
	const direct = except.split(/[\s,;]+/).flatMap((host) => {
		const domain = host.replace(/^\*?\./, '')
		return /^[\w-]+(\.[a-z][\w-]*)+$/i.test(domain) ? [domain, `*.${domain}`] : domain || []
	})
	return servers.length > 0 ? [`--proxy-server=${servers.join(';')}`, `--proxy-bypass-list=${direct.join(';')}`] : []
}

/** Logs the page in at the proxy: nobody would answer its question there. All requests have to pass by here for that. */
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
