export type StoryboardRatio = '9:16' | '16:9'

/** The nearest of the storyboard's two ratios; upright where none is given. */
export function normalizeRatio(ratio?: string | null): StoryboardRatio {
	const [, width, height] = /^([\d.]+):([\d.]+)$/.exec(ratio ?? '') ?? []
	return width === undefined || Number(width) < Number(height) ? '9:16' : '16:9'
}
