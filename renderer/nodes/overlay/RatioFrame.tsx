const SIDE_PX = 14

/** A small frame with an aspect ratio such as "16:9". Draws nothing for a word such as "auto". */
export function RatioFrame({ ratio }: { ratio: string }) {
	if (!ratio.includes(':')) return null
	const [width = 1, height = 1] = ratio.split(':').map(Number)
	const scale = SIDE_PX / Math.max(width, height)
	return (
		<span className="grid size-3.5 place-items-center">
			<span
				className="rounded-[2px] border-[1.5px] border-current"
				style={{ width: width * scale, height: height * scale }}
			/>
		</span>
	)
}
