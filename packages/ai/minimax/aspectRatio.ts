import { pixelSizeOf } from '#shared'

const ASPECT_RATIOS = ['1:1', '16:9', '4:3', '3:2', '2:3', '3:4', '9:16']

/** The ratio that the vendor takes for a ratio, or for a size such as "1920x1080". */
export function nearestMinimaxAspectRatio(wanted = '1:1'): string {
	const { width, height } = pixelSizeOf(wanted) ?? {}
	if (!width || !height) return ASPECT_RATIOS.includes(wanted) ? wanted : '1:1'
	const distances = ASPECT_RATIOS.map((label) => {
		const [across = 1, down = 1] = label.split(':').map(Number)
		return Math.abs(Math.log(width / height / (across / down)))
	})
	return ASPECT_RATIOS[distances.indexOf(Math.min(...distances))]!
}
