import { stringOf } from '../http'

export interface FalAnswer {
	/** What is wrong, as a sentence or as a list. */
	detail: string | { msg?: string }[] | null
}

/** Why the vendor refuses, in its own words; empty when it says nothing. */
export const falRefusalIn = ({ detail }: Partial<FalAnswer>): string =>
	Array.isArray(detail)
		? detail
				.map((complaint) => stringOf(complaint?.msg))
				.filter(Boolean)
				.join(', ')
		: stringOf(detail)
