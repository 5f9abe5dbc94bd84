import { type Api, reason } from '#shared'
import type { ProviderContext } from '../contract'

/** Without the slashes at its end. */
export const trimmedBase = (base: string): string => base.replace(/\/+$/, '')

/** With the version that the host names ("…/paas/v4"), else "/v1": hosts are given with and without it. */
export const versionedBase = (base: string): string =>
	/\/v\d+$/.test(trimmedBase(base)) ? trimmedBase(base) : `${trimmedBase(base)}/v1`

/** For vendors that have no one address; an example helps who has to find theirs. */
export function requiredBase({ baseURL }: ProviderContext, api: Api, example?: string): string {
	if (baseURL) return trimmedBase(baseURL)
	throw new Error(example ? reason('needsHostLike', { api, example }) : reason('needsHost', { api }))
}
