import type { ProviderContext } from '../contract'

/** Without the slashes at its end. */
export const trimmedBase = (base: string): string => base.replace(/\/+$/, '')

/** Also without a version: hosts are given with and without "/v1", and the adapters add their own. */
export const trimmedBaseWithoutVersion = (base: string): string => trimmedBase(base).replace(/\/v1$/, '')

/** For vendors that have no one address: `who` names the adapter in the message. */
export function requiredBase({ baseURL }: ProviderContext, who: string): string {
	if (baseURL) return trimmedBase(baseURL)
	throw new Error(`${who} provider requires an apiHost (baseURL) — configure it in provider settings`)
}
