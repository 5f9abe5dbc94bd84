import type { ProviderContext } from '../contract'
import { trimmedBase } from '../http'
import { recordOf } from '../vendors'

/** Adds the version to an address without a path. Users may omit it, as the connection test succeeds without it. */
export function geminiBase({ baseURL }: ProviderContext): string {
	const base = trimmedBase(baseURL || recordOf('gemini').host!)
	return /^https?:\/\/[^/]+$/i.test(base) ? `${base}/v1beta` : base
}
