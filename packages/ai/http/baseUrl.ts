import type { ProviderContext } from '../contract'
import { recordOf } from '../vendors'

/** Removes the slashes at the end. */
export const trimmedBase = (base: string): string => base.replace(/\/+$/, '')

/** Adds "/v1" unless the address ends with a version, such as "/v4". Users enter addresses with and without it. */
export const versionedBase = (base: string): string =>
	/\/v\d+$/.test(trimmedBase(base)) ? trimmedBase(base) : `${trimmedBase(base)}/v1`

/** Where the provider is found: at an address of its own, else at the vendor's. */
export const apiBase = ({ type, baseURL }: ProviderContext): string => trimmedBase(baseURL || recordOf(type).host || '')
