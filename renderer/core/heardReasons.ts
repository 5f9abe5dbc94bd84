import { type Reason, whyOf } from '#shared'

/** Screens keep the sentence of a failure. Which reason that is, is known from its way here. */
const heard = new Map<string, Reason>()
const MOST = 200

export function hearFailure(error: Error): never {
	const why = whyOf(error)
	if (typeof why === 'object') {
		if (heard.size === MOST) heard.delete(heard.keys().next().value!)
		heard.set(error.message, why)
	}
	throw error
}

export const heardReason = (sentence: string): Reason | undefined => heard.get(sentence)
