import { unique } from '#shared'
import { offerTaking } from '../offers'
import { findRunner, picturesFor, type Wish } from './wish'

/** Why the node's next output can't be ordered with its references, or `undefined` if it can. */
export function overloadOf({ node, material, runners }: Wish, capability: 'Image' | 'Video') {
	const runner = findRunner(node, capability === 'Image' ? 'image-to-image' : 'image-to-video', runners)
	const count = unique([...material.own, ...material.images]).length
	const cap = picturesFor(runner, capability)
	const gaps = { model: runner.modelId ?? '', count, cap }
	if (count > 0 && cap === 0) return { fault: 'none', gaps } as const
	// If there are too many references for a picture, the last ones are simply left out.
	if (capability === 'Image') return undefined
	const { videos, audios } = offerTaking(runner, 'Video', 'references').references
	if ((material.videos.length > 0 && videos === 0) || (material.audios.length > 0 && audios === 0))
		return { fault: 'noMedia', gaps } as const
	return count > cap ? ({ fault: 'tooMany', gaps } as const) : undefined
}
