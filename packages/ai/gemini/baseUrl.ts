import type { ProviderContext } from '../contract'
import { DEFAULT_API_HOSTS } from '../hosts'
import { trimmedBase } from '../http'

/** A host alone is given its version: the test of a connection passes without, so people leave it out. */
export function geminiBase({ baseURL }: ProviderContext): string {
	const base = trimmedBase(baseURL || DEFAULT_API_HOSTS.gemini)
	return /^https?:\/\/[^/]+$/i.test(base) ? `${base}/v1beta` : base
}
