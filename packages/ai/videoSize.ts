import { pixelSizeOf } from '#shared'

/**
 * A size in the words of a vendor, who knows these from coarse to fine: "720P" for "720x1280". Nothing for a word that
 * isn't among them.
 */
export function namedSize(size = '', known: string[]): string | undefined {
	const lines = pixelSizeOf(size)?.lines
	if (lines === undefined) return known.find((name) => name === size)
	return known.findLast((name) => Number.parseInt(name, 10) <= lines) ?? known[0]
}
