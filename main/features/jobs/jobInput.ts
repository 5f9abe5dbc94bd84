/** What a job was asked to do. Pages send it, so any field may be missing or have the wrong type. */
export type JobInput = Record<string, unknown>

/** The value if it is a text that isn't empty. */
export const filledText = (value: unknown): string | undefined =>
	typeof value === 'string' && value ? value : undefined

export const numberOf = (value: unknown): number | undefined => (typeof value === 'number' ? value : undefined)

export { textsOf } from '#shared'
