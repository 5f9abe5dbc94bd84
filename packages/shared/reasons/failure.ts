import { errorText, mapValues } from '../utils'
import { REASONS, type Reason, type ReasonName, sentenceOf, type Why } from './reasons'

/**
 * An error made of a `Why`. Its `message` is the sentence. If the `Why` is one of the app's own reasons, pages also get
 * the `reason`, so that they can show it in the user's language.
 */
export class Failure extends Error {
	declare reason?: Reason

	constructor(why?: Why, options?: ErrorOptions) {
		super(why && sentenceOf(why), options)
		// Not enumerable, because logs would show it beside the message, which says the same.
		if (typeof why === 'object') Object.defineProperty(this, 'reason', { value: why, writable: true })
	}

	/** What pages get of the error. */
	toJSON(): { name: string; message: string; reason?: Reason } {
		const { name, message, reason } = this
		return { name, message, ...(reason && { reason }) }
	}
}

/**
 * The reason of an error, or its message if it has none. An error that was sent to a page is no `Failure` there, so the
 * field `reason` counts, not the class.
 */
export function whyOf(thrown: unknown): Why {
	const { reason } = Object(thrown) as { reason?: Reason }
	return thrown instanceof Error && isReasonData(reason) ? reason : errorText(thrown)
}

const isReasonData = (value: unknown): value is Reason => Object.hasOwn(REASONS, String(Object(value).name))

/** Whether an error has one of these reasons. TypeScript refuses a string as `thrown`, because a string has none. */
export function isReason<Thrown>(
	thrown: Thrown extends string ? never : Thrown,
	...names: [ReasonName, ...ReasonName[]]
): boolean {
	const why = whyOf(thrown)
	return typeof why === 'object' && names.includes(why.name)
}

/** Changes the texts that come from elsewhere, such as a vendor's message. The app's own sentences stay as they are. */
export function changeWords(why: Reason, change: (words: string) => string): Reason
export function changeWords(why: Why, change: (words: string) => string): Why
export function changeWords(why: Why, change: (words: string) => string): Why {
	if (typeof why === 'string') return change(why)
	const { name, gaps, said } = why
	const changed = (gap: Why | number) => (typeof gap === 'number' ? gap : changeWords(gap, change))
	return { name, ...(gaps && { gaps: mapValues(gaps, changed) }), ...(said && { said: changeWords(said, change) }) }
}
