import { cookieHeader, readSetCookie, type StoredCookie } from './cookies'
import type { ProfileBrowser } from './profileBrowser'

const MAX_REDIRECTS = 10
const REDIRECTS = [301, 302, 303, 307, 308]

/** Calls `work` with the profile's browser as soon as that is available. */
type WithBrowser = <Result>(work: (browser: ProfileBrowser) => Promise<Result>) => Promise<Result>

/**
 * Node's own `fetch` with the cookies of a profile, many times faster than `fetch` in a page. The browser provides the
 * cookies for each redirect, and stores those that the answers set.
 */
export async function fetchWithCookies(
	withBrowser: WithBrowser,
	url: string,
	init: RequestInit = {},
): Promise<Response> {
	const headers = new Headers(init.headers)
	const { userAgent } = await withBrowser((browser) => browser.identity())
	if (!headers.has('user-agent')) headers.set('user-agent', userAgent)
	let request = { ...init, headers }
	let address = url
	for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
		const { cookies } = await withBrowser((browser) => browser.call<{ cookies: StoredCookie[] }>('Storage.getCookies'))
		const cookie = cookieHeader(cookies, address)
		if (cookie) headers.set('cookie', cookie)
		else headers.delete('cookie')
		const response = await fetch(address, { ...request, redirect: 'manual' })
		const set = response.headers.getSetCookie().flatMap((line) => readSetCookie(line, address) ?? [])
		if (set.length > 0)
			await withBrowser((browser) => browser.call('Storage.setCookies', { cookies: set }).catch(() => {}))
		const location = response.headers.get('location')
		if (!REDIRECTS.includes(response.status) || !location || init.redirect === 'manual') return response
		await response.body?.cancel()
		address = new URL(location, address).href
		const isChanged = response.status === 303 || (response.status < 303 && request.method === 'POST')
		if (isChanged) request = { ...request, method: 'GET', body: undefined }
	}
	throw new Error(`${new URL(url).host} redirects without end`)
}
