const PROGRESS_LINE = /^(frame|size)=.*bitrate=/
const MAX_LENGTH = 500

/** The last lines that ffmpeg has printed, because they say why it failed. */
export function lastWordsOf(errorOutput: string): string {
	const words: string[] = []
	let length = 0
	for (const line of errorOutput.split(/[\r\n]+/).reverse()) {
		// Shortens prefixes such as "[libx264 @ 0x55e0c8a3b1c0]" to "libx264:".
		const text = line.replace(/^\[([^\]@]*) @ \w+\]/, '$1:').trim()
		if (!text || PROGRESS_LINE.test(text)) continue
		length += text.length
		if (length > MAX_LENGTH && words.length > 0) break
		words.unshift(text.slice(0, MAX_LENGTH))
	}
	return words.join('\n')
}
