import type { ProviderContext } from '../contract'
import { trimmedBase } from '../http'
import { recordOf } from '../vendors'

/** A host alone is given its version: the test of a connection passes without, so people leave it out. */
export function geminiBase({ baseURL }: ProviderContext): string {
	const base = trimmedBase(baseURL || recordOf('gemini').host!)
	return /^https?:\/\/[^/]+$/i.test(base) ? `${base}/v1beta` : base
}
