/**
 * Distances that differ by less count as equal. 4:3 lies midway between 16:9 and 1:1, for example, and a rounding error
 * must not decide between them.
 */
const ROUNDING = 1e-9

/** The first entry of `shapes`, such as "16:9" or "1920x1080", whose aspect ratio comes nearest to that of the size. */
export function nearestShape({ width, height }: { width: number; height: number }, shapes: readonly string[]): string {
	const distances = shapes.map((shape) => {
		const [across = 1, down = 1] = shape.split(/[:x]/).map(Number)
		return Math.abs(Math.log(width / height / (across / down)))
	})
	const nearest = Math.min(...distances) + ROUNDING
	return shapes[distances.findIndex((distance) => distance <= nearest)]!
}
