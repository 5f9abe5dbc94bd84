import { type CanvasNode, isPendingAsset, nodeDisplayName } from '#shared'
import { useCanvas } from '../../canvas/store'
import { translateStored } from '../../core/locale'
import { assetSoonOf, sourceNodes, type WiredNodes } from '../references/upstreamAssets'
import { Refusal } from './Refusal'

/** The nodes wired into this one whose next results are still to come. */
export const sourcesAtWork = (nodeId: string, board: WiredNodes): CanvasNode[] =>
	sourceNodes(nodeId, board).filter((source) => isPendingAsset(assetSoonOf(source)?.assetUrl ?? ''))

/** For what can't wait: refuses pictures that are still to be made. */
export function refusePending({ id }: CanvasNode, board: WiredNodes, pictures: readonly string[]): void {
	const source = sourcesAtWork(id, board).find((source) => pictures.includes(assetSoonOf(source)!.assetUrl))
	if (source) throw new Refusal(translateStored('source.atWork', { name: nodeDisplayName(source) }))
}

/** Tried again after its source has failed, a generation would be made, and paid, without it. */
export function refuseWithoutSource(nodeId: string): void {
	const failed = sourceNodes(nodeId, useCanvas.getState()).find(
		(source) => source.data?.status === 'failed' && !assetSoonOf(source),
	)
	if (failed) throw new Refusal(translateStored('source.failed', { name: nodeDisplayName(failed) }))
}
