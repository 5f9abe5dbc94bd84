import { whyOf } from '#shared'
import type { MediaResult } from './contract'
import { LostPictureError, TemporaryError } from './http'
import { VendorRefusal } from './refusals'

const isBusy = (error: unknown): error is VendorRefusal => error instanceof VendorRefusal && error.kind === 'busy'
/** Whether the vendor refused the order for a known reason other than being busy. */
const isFinal = (error: unknown): boolean =>
	error instanceof VendorRefusal && error.kind !== undefined && !isBusy(error)

/** Whether the vendor may have made the picture, and bill it, although it never arrived. */
const mayBeBilled = (error: unknown): boolean =>
	error instanceof LostPictureError ||
	error instanceof TemporaryError ||
	(error instanceof VendorRefusal && !error.kind && error.status! >= 500)

/** A busy vendor has refused `count` pictures. No other picture has arrived, but some may be billed. */
export class PartlyRefusedError extends VendorRefusal {
	constructor(
		refusal: VendorRefusal,
		readonly count: number,
		/** The error of a picture that may be billed. */
		readonly failure: unknown,
	) {
		super(whyOf(refusal), 'busy', refusal.retryAfterMs, refusal.status)
	}
}

/** `undefined` if one of the amounts is unknown. */
const sumOf = (amounts: (number | undefined)[]): number | undefined =>
	amounts.reduce((sum, amount) => (sum === undefined || amount === undefined ? undefined : sum + amount), 0)

/** Joins the results of several calls or downloads. Throws only if all of them have failed. */
export function joinAnswers(calls: PromiseSettledResult<MediaResult>[]): MediaResult {
	const made = calls.flatMap((call) => (call.status === 'fulfilled' ? [call.value] : []))
	const failures = calls.flatMap((call) => (call.status === 'rejected' ? [call.reason] : []))
	const [first, ...more] = made.flatMap(({ bytes, mimeType, more = [] }) => [{ bytes, mimeType }, ...more])
	const [refusal, ...others] = failures.filter(isBusy)
	if (!first) {
		const billed = refusal && failures.find(mayBeBilled)
		const busy = billed ? new PartlyRefusedError(refusal, 1 + others.length, billed) : refusal
		throw failures.find(isFinal) ?? busy ?? failures[0]
	}
	const lost = failures.filter((failure) => failure instanceof LostPictureError).length
	return {
		...first,
		...(more.length > 0 && { more }),
		costUsd: sumOf(made.map(({ costUsd }) => costUsd)),
		failure: failures.find((failure) => !isBusy(failure)),
		refused: refusal && { count: 1 + others.length, refusal },
		...(lost > 0 && { lost }),
	}
}
