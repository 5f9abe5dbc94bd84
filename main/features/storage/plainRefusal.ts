import { errorText, Failure, reason, withDetail } from '#shared'

type Mendable = 'storageKeyRefused' | 'storageNotAllowed' | 'bucketGone' | 'publicEndpointRefused' | 'clockWrong'

/** The services' error codes whose causes the user can fix. */
const REFUSALS = new Map<string, Mendable>([
	['InvalidAccessKeyId', 'storageKeyRefused'],
	['SignatureDoesNotMatch', 'storageKeyRefused'],
	['AccessDenied', 'storageNotAllowed'],
	['NoSuchBucket', 'bucketGone'],
	['PublicEndpointForbidden', 'publicEndpointRefused'],
	['RequestTimeTooSkewed', 'clockWrong'],
])

/**
 * Messages that call a request too old or too new. Requests are signed just before they are sent, so the computer's
 * clock must be wrong. For signed addresses only the message says so, not the error code.
 */
const OF_ANOTHER_TIME = /request has expired|not yet valid|difference between the request time/i

/** Returns a `Failure` with the reason if the user can fix the cause. All other errors are returned unchanged. */
export function plainRefusal(error: unknown): unknown {
	const text = errorText(error)
	const code = codeOf(error)
	if (OF_ANOTHER_TIME.test(text)) return new Failure(withDetail(reason('clockWrong'), text), { cause: error })
	const name = code && REFUSALS.get(code)
	return name ? new Failure(withDetail(reason(name), code), { cause: error }) : error
}

function codeOf(error: unknown): string | undefined {
	const { code, cause } = Object(error) as { code?: unknown; cause?: unknown }
	if (typeof code === 'string') return code
	return cause ? codeOf(cause) : undefined
}
