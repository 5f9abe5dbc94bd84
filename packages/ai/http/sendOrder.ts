import { reason, type Why, whyOf, withDetail } from '#shared'
import { VendorRefusal } from '../refusals'
import { send, TemporaryError } from './send'
import { withoutFalseBlame } from './webPage'

/**
 * Sends an order. If no connection was made, the error is the same as for a busy vendor, so that the order is sent
 * again later. After all other errors the vendor may have taken the order.
 */
export async function sendOrder(url: string, order: RequestInit): Promise<Response> {
	const response = await send(url, { ...order, redirect: 'manual' }).catch((error: Error) => {
		const why = whyUnsent(error)
		throw why ? new VendorRefusal(why, 'busy') : error
	})
	const location = response.status >= 300 && response.status < 400 && response.headers.get('location')
	return await withoutFalseBlame(
		location ? await follow(response.status, new URL(location, url), url, order) : response,
	)
}

/** The message for an error of `send`, if it proves that the request wasn't sent. `undefined` for all other errors. */
export const whyUnsent = (error: unknown): Why | undefined =>
	error instanceof TemporaryError && hasNotConnected(error.cause)
		? withDetail(reason('networkTrouble'), whyOf(error))
		: undefined

/**
 * Whether the error proves that no connection was made. A code such as `ENETDOWN` is no proof, because a connection
 * that had sent the order also ends with it, for example when a laptop wakes up.
 */
function hasNotConnected(error: unknown): boolean {
	const { syscall = '', code, errors } = Object(error) as NodeJS.ErrnoException & Partial<AggregateError>
	if (errors?.length) return errors.every(hasNotConnected)
	return ['connect', 'getaddrinfo'].includes(syscall) || code === 'UND_ERR_CONNECT_TIMEOUT'
}

/**
 * Follows a redirect as `fetch` would. `fetch` can't do it here, because the vendor may have taken the order before it
 * redirected. If the next connection then fails, the order must not count as unsent.
 */
async function follow(status: number, next: URL, from: string, { headers, ...order }: RequestInit): Promise<Response> {
	const kept = new Headers(headers)
	if (next.origin !== new URL(from).origin) kept.delete('authorization')
	return await send(next.href, { ...([307, 308].includes(status) && order), headers: kept })
}
