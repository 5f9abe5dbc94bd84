import type { NodeData } from '../canvas/nodeData'

const hasText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

/**
 * Puts the aspect ratio into the field that the node type reads, because agents mix them up. Composites read `ratio`,
 * all other types `aspectRatio`. An update that names no type loses `ratio` only if it has both.
 */
export function normalizeAspectFields(data: NodeData, type?: string): NodeData {
	const { aspectRatio, ratio, ...rest } = data
	if (!hasText(aspectRatio) && !hasText(ratio)) return data
	if (type === 'video_composite') return { ...rest, ratio: hasText(ratio) ? ratio : aspectRatio }
	if (type || (hasText(aspectRatio) && hasText(ratio)))
		return { ...rest, aspectRatio: hasText(aspectRatio) ? aspectRatio : ratio }
	return data
}
