import type { CanvasNode } from '#shared'
import { translateStored } from '../../core/locale'
import { loadRunners, runnerOf, sentRefImages } from '../models'
import { Refusal } from './Refusal'

/** Who makes one picture of others for the node. Refuses those who would never see the others. */
export async function findComposer(
	node: CanvasNode,
	pictureCount: number,
): Promise<{ providerId?: string; model?: string }> {
	await loadRunners('text-to-image')
	const runner = runnerOf(node, 'text-to-image')
	const { type, providerId, modelId } = runner
	if (sentRefImages(runner, 'text-to-image') === 0) {
		throw new Refusal(translateStored('refCapacity.none', { model: modelId ?? type ?? '', count: pictureCount }))
	}
	return { providerId, model: modelId }
}
