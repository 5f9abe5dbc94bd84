export type HttpStatusClass = 'transient' | 'auth' | 'fatal'

/** Whether a failed request is worth another try, has a problem with its key, or has failed for good. */
export function classifyHttpStatus(status: number): HttpStatusClass {
	if (status === 401 || status === 403) return 'auth'
	if (status === 408 || status === 425 || status === 429 || (status >= 500 && status <= 599)) return 'transient'
	return 'fatal'
}

/** Whether the same request is worth repeating within seconds. */
export const isRetryableStatus = (status: number): boolean => status === 429 || status === 503
