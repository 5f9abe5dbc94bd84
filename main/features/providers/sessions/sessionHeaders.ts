import type { ProviderContext } from '#ai'
import { unlockSecrets } from '../../../core/secrets'
import { findProviderSession, sessionCookieHeader, sessionExtraHeaders } from './accountStore'

/** Adds the cookies and the user agent of the provider's first web account, if any. The provider's own headers win. */
export async function withSessionHeaders(context: ProviderContext): Promise<ProviderContext> {
	const record = await findProviderSession(context.providerId)
	if (record?.encrypted) await unlockSecrets()
	const cookie = record && sessionCookieHeader(record)
	if (!record || !cookie) return context
	const headers: Record<string, string> = { ...sessionExtraHeaders(record) }
	if (headers['User-Agent'] === undefined && record.userAgent) headers['User-Agent'] = record.userAgent
	headers.Cookie ||= cookie
	return { ...context, headers: { ...headers, ...context.headers } }
}
