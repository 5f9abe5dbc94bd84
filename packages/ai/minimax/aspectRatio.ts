import { nearestShape, pixelSizeOf } from '#shared'

const ASPECT_RATIOS = ['1:1', '16:9', '4:3', '3:2', '2:3', '3:4', '9:16']

/** The ratio that the vendor takes for a ratio, or for a size such as "1920x1080". */
export function nearestMinimaxAspectRatio(wanted = '1:1'): string {
	const size = pixelSizeOf(wanted)
	if (size?.width && size.height) return nearestShape(size, ASPECT_RATIOS)
	return ASPECT_RATIOS.includes(wanted) ? wanted : '1:1'
}
