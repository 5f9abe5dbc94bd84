import type { CanvasNode } from '#shared'
import { maxRefImagesFor, nodeModelRef } from '../models'
import { type Board, manualRefs, namedRefs } from '../references/upstreamAssets'

/** Why the node's model can't work with all the pictures connected; nothing when it can, or when its limit is unknown. */
export function refCapacityError(node: CanvasNode, board: Board): string | undefined {
	const { modelId } = nodeModelRef(node)
	const cap = modelId ? maxRefImagesFor(modelId) : undefined
	const count = namedRefs(node.id, board, manualRefs(node)).images.length
	if (cap === undefined || count <= cap) return undefined
	if (cap === 0) {
		return (
			`${modelId} does not support reference images, but ${count} are currently connected. Disconnect image edges, ` +
			'or switch to a model that supports image-to-video / image-to-image.'
		)
	}
	return (
		`${modelId} accepts at most ${cap} reference images, but ${count} are currently connected.` +
		'Disconnect the extra image edges, or switch to the Doubao Seedance 2.0 model which supports multi-subject ' +
		'references (use the model selector at the bottom of the node).'
	)
}
