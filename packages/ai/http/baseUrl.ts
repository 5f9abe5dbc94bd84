/** Without the slashes at its end. */
export const trimmedBase = (base: string): string => base.replace(/\/+$/, '')

/** Also without a version: hosts are given with and without "/v1", and the adapters add their own. */
export const trimmedBaseWithoutVersion = (base: string): string => trimmedBase(base).replace(/\/v1$/, '')
