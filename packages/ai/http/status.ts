export type HttpStatusClass = 'transient' | 'auth' | 'fatal'

/** Of an answer that is not OK: worth another try, a matter of the key, or final. */
export function classifyHttpStatus(status: number): HttpStatusClass {
	if (status === 401 || status === 403) return 'auth'
	if (status === 408 || status === 425 || status === 429 || (status >= 500 && status <= 599)) return 'transient'
	return 'fatal'
}

/** May the same request be sent again at once? */
export const isRetryableStatus = (status: number): boolean => status === 429 || status === 503
