/** How many references each model takes, as far as that is known. */

const IMAGE_CAPS: Record<string, number> = {
	'MiniMax-Hailuo-02': 2,
	'video-01': 1,
	'agnes-video-2.5': 8,
	'agnes-video-2.5-flash': 5,
}
/**
 * Asked only for ids that `IMAGE_CAPS` lacks; the first match wins.
 */
const IMAGE_CAP_PATTERNS: [RegExp, number][] = [
	[/seedream|gpt-image|agnes-image/i, 14],
	[/^image-01$/i, 0],
]

/**
 * `??` lets a cap of 0 through, as for `image-01`; `||` would treat it as missing.
 */
export const maxRefImagesFor = (modelId: string): number | undefined =>
	IMAGE_CAPS[modelId] ?? IMAGE_CAP_PATTERNS.find(([pattern]) => pattern.test(modelId))?.[1]

const maxRefMediaFor = (modelId: string): number | undefined => (/seedance-2[.-]0/i.test(modelId) ? 3 : undefined)
export const maxRefVideosFor = maxRefMediaFor
export const maxRefAudiosFor = maxRefMediaFor
