import { type Reason, whyOf } from '#shared'

/** The reasons of the last errors from the main process, by message. Screens keep only the message of an error. */
const heard = new Map<string, Reason>()
const MOST = 200

export function rememberReasonAndThrow(error: Error): never {
	const why = whyOf(error)
	if (typeof why === 'object') {
		if (heard.size === MOST) heard.delete(heard.keys().next().value!)
		heard.set(error.message, why)
	}
	throw error
}

export const heardReason = (sentence: string): Reason | undefined => heard.get(sentence)
