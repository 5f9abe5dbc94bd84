import { nearestShape } from '#shared'
import { queryEntry, useAnswer } from '../../core/answers'
import { heightRatioOf } from '../generation/takeResultShape'
import { COMPOSITE_RATIOS } from './compositeInputs'

const ratioOf = queryEntry('films.ratio', async (url: string) => {
	const height = await heightRatioOf({ url, isFilm: true })
	return height ? nearestShape({ width: 1, height }, COMPOSITE_RATIOS) : null
})

/** Which of the shapes that a composite can have comes nearest to a film. */
export const useNearestRatio = (url: string | undefined): string | undefined =>
	useAnswer(ratioOf.queryOptions(url ?? '', { enabled: url !== undefined })).data ?? undefined
