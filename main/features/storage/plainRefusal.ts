import { errorText, Failure, reason, withDetail } from '#shared'

type Mendable = 'storageKeyRefused' | 'storageNotAllowed' | 'bucketGone' | 'publicEndpointRefused' | 'clockWrong'

/** What the services say alike, and people can mend. */
const REFUSALS = new Map<string, Mendable>([
	['InvalidAccessKeyId', 'storageKeyRefused'],
	['SignatureDoesNotMatch', 'storageKeyRefused'],
	['AccessDenied', 'storageNotAllowed'],
	['NoSuchBucket', 'bucketGone'],
	['PublicEndpointForbidden', 'publicEndpointRefused'],
	['RequestTimeTooSkewed', 'clockWrong'],
])

/** Whatever is asked was signed a moment ago. Signed addresses are refused in words alone. */
const OF_ANOTHER_TIME = /request has expired|not yet valid|difference between the request time/i

/** The refusal with its reason, where it has one of these; all other errors as they are. */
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
