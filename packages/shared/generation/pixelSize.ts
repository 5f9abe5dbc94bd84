export interface PixelSize {
	width: number
	height: number
	/** The shorter side, which sizes such as "720p" are named after. */
	lines: number
}

/** Reads a size such as "1280x720". `undefined` for one such as "720p". */
export function pixelSizeOf(size = ''): PixelSize | undefined {
	const match = /^(\d+)x(\d+)$/i.exec(size)
	if (!match) return undefined
	const [width, height] = [Number(match[1]), Number(match[2])]
	return { width, height, lines: Math.min(width, height) }
}
