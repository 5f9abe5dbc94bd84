/** What a job was asked to do. Pages write it, so nothing in it is sure. */
export type JobInput = Record<string, unknown>

/** A text that holds something. */
export const filledText = (value: unknown): string | undefined =>
	typeof value === 'string' && value ? value : undefined

export const numberOf = (value: unknown): number | undefined => (typeof value === 'number' ? value : undefined)

export { textsOf } from '#shared'
