import type { CanvasNode } from '#shared'
import { modelTaking, picturesTaken } from '#vendors'
import { translateStored } from '../../core/locale'
import { loadRunners, runnerOf } from '../models'
import { Refusal } from './Refusal'

/** Who makes one picture of others for the node. Refuses those who would never see the others. */
export async function findComposer(
	node: CanvasNode,
	pictureCount: number,
): Promise<{ providerId?: string; model?: string }> {
	await loadRunners('image-to-image')
	const runner = runnerOf(node, 'image-to-image')
	const { type, providerId, modelId } = runner
	if (picturesTaken(runner, 'Image') === 0) {
		throw new Refusal(translateStored('refCapacity.none', { model: modelId ?? type ?? '', count: pictureCount }))
	}
	return { providerId, model: modelId && modelTaking(type, modelId, 'references') }
}
