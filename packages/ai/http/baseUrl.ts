import type { ProviderContext } from '../contract'
import { recordOf } from '../vendors'

/** Without the slashes at its end. */
export const trimmedBase = (base: string): string => base.replace(/\/+$/, '')

/** With the version that the host names ("…/paas/v4"), else "/v1": hosts are given with and without it. */
export const versionedBase = (base: string): string =>
	/\/v\d+$/.test(trimmedBase(base)) ? trimmedBase(base) : `${trimmedBase(base)}/v1`

/** Where the provider is found: at an address of its own, else at the vendor's. */
export const apiBase = ({ type, baseURL }: ProviderContext): string => trimmedBase(baseURL || recordOf(type).host || '')
