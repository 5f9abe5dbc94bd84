/** Of shapes such as "16:9" or "1920x1080" the first one whose sides are nearest to those of the size. */
export function nearestShape({ width, height }: { width: number; height: number }, shapes: readonly string[]): string {
	const distances = shapes.map((shape) => {
		const [across = 1, down = 1] = shape.split(/[:x]/).map(Number)
		return Math.abs(Math.log(width / height / (across / down)))
	})
	return shapes[distances.indexOf(Math.min(...distances))]!
}
