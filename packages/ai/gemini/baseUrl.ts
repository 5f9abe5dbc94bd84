import type { ProviderContext } from '../contract'
import { trimmedBase } from '../http'
import { recordOf } from '../vendors'

/**
 * Adds the API's version to an address without a path. Users may have left the version out, because the connection test
 * succeeds without it too.
 */
export function geminiBase({ baseURL }: ProviderContext): string {
	const base = trimmedBase(baseURL || recordOf('gemini').host!)
	return /^https?:\/\/[^/]+$/i.test(base) ? `${base}/v1beta` : base
}
