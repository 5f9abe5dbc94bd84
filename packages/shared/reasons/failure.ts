import { errorText, mapValues } from '../utils'
import { REASONS, type Reason, type ReasonName, sentenceOf, type Why } from './reasons'

/**
 * An error that says why. Its message is the sentence; on its way to a page it keeps the reason, which is worded there in
 * the person's language.
 */
export class Failure extends Error {
	declare reason?: Reason

	constructor(why?: Why, options?: ErrorOptions) {
		super(why && sentenceOf(why), options)
		// Logs would show it beside the message, which says the same.
		if (typeof why === 'object') Object.defineProperty(this, 'reason', { value: why, writable: true })
	}

	/** All that leaves the main process. */
	toJSON(): { name: string; message: string; reason?: Reason } {
		const { name, message, reason } = this
		return { name, message, ...(reason && { reason }) }
	}
}

/** Why something failed, in its own words where it has no reason. An error that came to a page is no `Failure` there. */
export function whyOf(thrown: unknown): Why {
	const { reason } = Object(thrown) as { reason?: Reason }
	return thrown instanceof Error && isReasonData(reason) ? reason : errorText(thrown)
}

const isReasonData = (value: unknown): value is Reason => Object.hasOwn(REASONS, String(Object(value).name))

/** For who does something about it: offers the right page of the settings, say. A text has no name, so none is taken. */
export function isReason<Thrown>(
	thrown: Thrown extends string ? never : Thrown,
	...names: [ReasonName, ...ReasonName[]]
): boolean {
	const why = whyOf(thrown)
	return typeof why === 'object' && names.includes(why.name)
}

/** The same with each word of others changed: in the gaps, and behind the sentence. */
export function changeWords(why: Reason, change: (words: string) => string): Reason
export function changeWords(why: Why, change: (words: string) => string): Why
export function changeWords(why: Why, change: (words: string) => string): Why {
	if (typeof why === 'string') return change(why)
	const { name, gaps, said } = why
	const changed = (gap: Why | number) => (typeof gap === 'number' ? gap : changeWords(gap, change))
	return { name, ...(gaps && { gaps: mapValues(gaps, changed) }), ...(said && { said: changeWords(said, change) }) }
}
