import { nearestShape } from '#shared'
import { useFileShape } from '../references/fileShapes'
import { COMPOSITE_RATIOS } from './compositeInputs'

/** Which of the shapes that a composite can have comes nearest to a film. */
export function useNearestRatio(url: string | undefined): string | undefined {
	const shape = useFileShape(url === undefined ? undefined : { assetUrl: url, kind: 'video' })
	return shape && nearestShape(shape, COMPOSITE_RATIOS)
}
