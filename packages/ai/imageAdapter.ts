import type { ImageAdapter, ImageRequest, MediaBytes, MediaResult } from './contract'
import { joinAnswers } from './joinAnswers'

export const imageCount = ({ n = 1 }: ImageRequest): number => Math.max(1, Math.trunc(n) || 1)

/** The result of a call that made one or more images. All but the first are in `more`. */
export const imageResult = ([first, ...more]: MediaBytes[]): MediaResult =>
	more.length > 0 ? { ...first!, more } : first!

/** If the vendor makes only one image per call, makes a call for each. Failed calls don't affect the other images. */
export function repeatSingles(adapter: ImageAdapter): ImageAdapter {
	if (!adapter.makesSingles) return adapter
	return {
		generate: async (request, options) => {
			const calls = Array.from({ length: imageCount(request) }, () => adapter.generate({ ...request, n: 1 }, options))
			return joinAnswers(await Promise.allSettled(calls))
		},
	}
}
