import type { CanvasNode } from '#shared'
import { offerTaking } from '#vendors'
import { translateStored } from '../../core/locale'
import { Refusal } from '../generation/Refusal'
import { picturesFor, runnerOf } from '../models'
import { type Board, manualRefs, namedRefs } from '../references/upstreamAssets'

/** Why the node's model can't work with all that is connected; nothing when it can. */
export function refCapacityError(node: CanvasNode, board: Board): Refusal | undefined {
	const animator = runnerOf(node, 'image-to-video')
	const model = animator.modelId ?? ''
	const { images, videos, audios } = namedRefs(node.id, board, manualRefs(node))
	const taken = offerTaking(animator, 'Video', 'references').references
	if ((videos.length > 0 && taken.videos === 0) || (audios.length > 0 && taken.audios === 0))
		return new Refusal(translateStored('refCapacity.noMedia', { model }))
	const cap = picturesFor(animator, 'Video')
	const count = images.length
	if (count <= cap) return undefined
	return new Refusal(
		cap === 0
			? translateStored('refCapacity.none', { model, count })
			: translateStored('refCapacity.tooMany', { model, count, cap }),
	)
}
