import type { CanvasNode } from '#shared'
import { translateStored } from '../../core/locale'
import { Refusal } from '../generation/Refusal'
import { maxRefImagesFor, runnerOf } from '../models'
import { type Board, manualRefs, namedRefs } from '../references/upstreamAssets'

/** Why the node's model can't work with all the pictures connected; nothing when it can, or when its limit is unknown. */
export function refCapacityError(node: CanvasNode, board: Board): Refusal | undefined {
	const { modelId = '', type } = runnerOf(node, 'image-to-video')
	const cap = maxRefImagesFor(modelId, type)
	const count = namedRefs(node.id, board, manualRefs(node)).images.length
	if (cap === undefined || count <= cap) return undefined
	return new Refusal(
		cap === 0
			? translateStored('refCapacity.none', { model: modelId, count })
			: translateStored('refCapacity.tooMany', { model: modelId, count, cap }),
	)
}
