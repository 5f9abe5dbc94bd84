import type { NodeData } from '../canvas/nodeData'

const hasText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

/**
 * Composites read `ratio`, every other type `aspectRatio`, and writers of batches mix the two up: keeps the one the
 * type reads. Without a type (an update that leaves it) only a `ratio` beside a real `aspectRatio` goes.
 */
export function normalizeAspectFields(data: NodeData, type?: string): NodeData {
	const { aspectRatio, ratio, ...rest } = data
	if (!hasText(aspectRatio) && !hasText(ratio)) return data
	if (type === 'video_composite') return { ...rest, ratio: hasText(ratio) ? ratio : aspectRatio }
	if (type || (hasText(aspectRatio) && hasText(ratio)))
		return { ...rest, aspectRatio: hasText(aspectRatio) ? aspectRatio : ratio }
	return data
}
