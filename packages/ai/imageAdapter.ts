import type { ImageAdapter, ImageRequest, MediaBytes, MediaResult } from './contract'
import { imageDataUrl } from './http'
import { VendorRefusal } from './refusals'

export const imageCount = ({ n = 1 }: ImageRequest): number => Math.max(1, Math.trunc(n) || 1)

/** Of one image or more: the first is the result, the others come with it. */
export const imageResult = ([first, ...more]: MediaBytes[]): MediaResult =>
	more.length > 0 ? { ...first!, more } : first!

/** Asks as often as images are wanted where the vendor makes one a call. What came counts, though others failed. */
export function repeatSingles(adapter: ImageAdapter): ImageAdapter {
	if (!adapter.makesSingles) return adapter
	return {
		generate: async (request, options) => {
			const calls = Array.from({ length: imageCount(request) }, () => adapter.generate({ ...request, n: 1 }, options))
			const ended = await Promise.allSettled(calls)
			const made = ended.flatMap((call) => (call.status === 'fulfilled' ? [call.value] : []))
			const failures = ended.flatMap((call) => (call.status === 'rejected' ? [call.reason] : []))
			if (made.length === 0) throw failures.find(isFinal) ?? failures.find(isBusy) ?? failures[0]
			const [refusal, ...others] = failures.filter(isBusy)
			return {
				...imageResult(made.flatMap(({ bytes, mimeType, more = [] }) => [{ bytes, mimeType }, ...more])),
				costUsd: sumOf(made.map(({ costUsd }) => costUsd)),
				refused: refusal && { count: 1 + others.length, refusal },
			}
		},
	}
}

const isBusy = (error: unknown): error is VendorRefusal => error instanceof VendorRefusal && error.kind === 'busy'
/** Every further order would be refused for the same reason. */
const isFinal = (error: unknown): boolean =>
	error instanceof VendorRefusal && error.kind !== undefined && !isBusy(error)

/** Nothing where one of them isn't known. */
const sumOf = (amounts: (number | undefined)[]): number | undefined =>
	amounts.reduce((sum, amount) => (sum === undefined || amount === undefined ? undefined : sum + amount), 0)

/** References by their public address, else inline: one as a text, several as a list. */
export function imageReferences({ refImages = [], refImageUrls }: ImageRequest): string | string[] | undefined {
	const references = refImages.map((bytes, index) => refImageUrls?.[index] || imageDataUrl(bytes, 'image/png'))
	return references.length > 1 ? references : references[0]
}
