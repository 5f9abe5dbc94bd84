import type { ImageAdapter, ImageRequest, MediaBytes, MediaResult } from './contract'
import { joinAnswers } from './joinAnswers'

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
			return joinAnswers(await Promise.allSettled(calls))
		},
	}
}
