import { Failure, reason } from '#shared'
import type { ProviderContext } from '../contract'

/** A request's headers; those that the provider adds win over the adapter's own, in whatever case they are written. */
export function vendorHeaders(context: ProviderContext, own: Record<string, string>): Headers {
	const headers = new Headers()
	for (const [name, value] of [...Object.entries(own), ...Object.entries(context.headers ?? {})]) {
		try {
			headers.set(name, value)
		} catch {
			// The original error quotes the value, which may be the key.
			throw new Failure(reason('badHeader', { header: name }))
		}
	}
	return headers
}

export const bearerKey = ({ apiKey }: ProviderContext) => ({ authorization: `Bearer ${apiKey}` })

/** Members that are undefined stay out of the body. */
export const jsonPost = (context: ProviderContext, own: Record<string, string>, body: object): RequestInit => ({
	method: 'POST',
	headers: vendorHeaders(context, { 'content-type': 'application/json', ...own }),
	body: JSON.stringify(body),
})
