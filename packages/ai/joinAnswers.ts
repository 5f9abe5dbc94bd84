import type { MediaResult } from './contract'
import { LostPictureError } from './http'
import { VendorRefusal } from './refusals'

const isBusy = (error: unknown): error is VendorRefusal => error instanceof VendorRefusal && error.kind === 'busy'
/** Whether the vendor refused the order for a known reason other than being busy. */
const isFinal = (error: unknown): boolean =>
	error instanceof VendorRefusal && error.kind !== undefined && !isBusy(error)

/** `undefined` if one of the amounts is unknown. */
const sumOf = (amounts: (number | undefined)[]): number | undefined =>
	amounts.reduce((sum, amount) => (sum === undefined || amount === undefined ? undefined : sum + amount), 0)

/** Joins the results of several calls or downloads. Throws only if all of them have failed. */
export function joinAnswers(calls: PromiseSettledResult<MediaResult>[]): MediaResult {
	const made = calls.flatMap((call) => (call.status === 'fulfilled' ? [call.value] : []))
	const failures = calls.flatMap((call) => (call.status === 'rejected' ? [call.reason] : []))
	const [first, ...more] = made.flatMap(({ bytes, mimeType, more = [] }) => [{ bytes, mimeType }, ...more])
	if (!first) throw failures.find(isFinal) ?? failures.find(isBusy) ?? failures[0]
	const [refusal, ...others] = failures.filter(isBusy)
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
