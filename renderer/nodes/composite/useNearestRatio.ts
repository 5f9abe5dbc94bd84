import { nearestShape } from '#shared'
import { useFileShape } from '../references/fileShapes'
import { COMPOSITE_RATIOS } from './compositeInputs'

/** The one of the `COMPOSITE_RATIOS` that is nearest to the film's aspect ratio. */
export function useNearestRatio(url: string | undefined): string | undefined {
	const shape = useFileShape(url === undefined ? undefined : { assetUrl: url, kind: 'video' })
	return shape && nearestShape(shape, COMPOSITE_RATIOS)
}
