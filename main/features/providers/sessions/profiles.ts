import { desktop } from '../../../core/desktop'
import type { Profile } from '../../../shell'

/** Each account has a browser profile of its own, so that several accounts of one site can stay signed in. */
export const providerProfile = (accountId: string): Profile => desktop().profiles.of(`persist:prov:${accountId}`)

interface Cookie {
	name: string
	value: string
	domain: string
}

/** The account's cookies for these domains and their subdomains, and the user agent of its browser. */
export async function captureProviderCookies(
	accountId: string,
	domains: string[],
): Promise<{ cookieHeader: string; userAgent: string }> {
	const page = await providerProfile(accountId).hidden()
	try {
		const { cookies } = await page.call<{ cookies: Cookie[] }>('Network.getAllCookies')
		const userAgent = await page.run<string>('navigator.userAgent', 10_000)
		const values = new Map(
			cookies.filter(({ domain }) => isOf(domains, domain)).map(({ name, value }) => [name, value]),
		)
		return { cookieHeader: [...values].map(([name, value]) => `${name}=${value}`).join('; '), userAgent }
	} finally {
		await page.close()
	}
}

const isOf = (domains: string[], domain: string): boolean =>
	domains.some((listed) => domain === listed || domain.endsWith(`.${listed}`))
