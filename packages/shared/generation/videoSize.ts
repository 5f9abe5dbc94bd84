/** The size in pixels for each usual aspect ratio. */
const VIDEO_SIZES: Record<string, [width: number, height: number]> = {
	'1:1': [1024, 1024],
	'9:16': [720, 1280],
	'16:9': [1280, 720],
	'4:3': [960, 720],
	'3:4': [720, 960],
	'3:2': [1080, 720],
	'2:3': [720, 1080],
}

function boxOf(ratio: string): [width: number, height: number] | undefined {
	const [, across, down] = /^(\d+):(\d+)$/.exec(ratio) ?? []
	const scale = 720 / Math.min(Number(across), Number(down))
	return Number.isFinite(scale) ? [Number(across) * scale, Number(down) * scale] : undefined
}

/** The size in pixels of a film with this aspect ratio. A resolution such as "1080p" sets the shorter side. */
export function videoSize(ratio: string, resolution?: string): string {
	const [width, height] = VIDEO_SIZES[ratio] ?? boxOf(ratio) ?? VIDEO_SIZES['9:16']!
	const lines = Number(/^(\d+)p$/i.exec(resolution ?? '')?.[1])
	const even = (side: number) => Math.round((side * (lines ? lines / Math.min(width, height) : 1)) / 2) * 2
	return `${even(width)}x${even(height)}`
}
