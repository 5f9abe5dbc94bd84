import type { CanvasNode } from '#shared'
import { modelTaking, offerTaking } from '#vendors'
import { translateStored } from '../../core/locale'
import { loadRunners, picturesFor, runnerOf } from '../models'
import type { WiredNodes } from '../references/upstreamAssets'
import { Refusal } from './Refusal'
import { refusePending } from './sources'

interface Composer {
	providerId?: string
	model?: string
	/** The aspect ratios that the model offers. */
	ratios: readonly string[]
}

/**
 * Finds the provider and model that make one picture from others. Throws if that model takes no pictures, or if one of
 * the pictures is still being made.
 */
export async function findComposer(
	node: CanvasNode,
	board: WiredNodes,
	pictures: readonly string[],
): Promise<Composer> {
	refusePending(node, board, pictures)
	await loadRunners()
	const runner = runnerOf(node, 'image-to-image')
	const { type, providerId, modelId } = runner
	if (picturesFor(runner, 'Image') === 0) {
		throw new Refusal(translateStored('refCapacity.none', { model: modelId ?? type ?? '', count: pictures.length }))
	}
	const { ratios } = offerTaking(runner, 'Image', 'references')
	return {
		providerId,
		model: modelId && modelTaking(type, modelId, 'references'),
		ratios: ratios.filter((ratio) => ratio.includes(':')),
	}
}
