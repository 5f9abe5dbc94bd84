import { type CanvasNode, isPendingAsset, resultCount } from '#shared'
import { useCanvas } from '../../canvas/store'
import { translateStored } from '../../core/locale'
import { isUploading } from '../assets/nodeUploads'
import { sourceName } from '../references/sourceName'
import { assetSoonOf, lentKinds, sourceNodes, type WiredNodes } from '../references/upstreamAssets'
import { Refusal } from './Refusal'

/** Throws a refusal with this sentence, which names the node. Does nothing if there is no such node. */
export function refuseFor(
	node: CanvasNode | undefined,
	text: `source.${'atWork' | 'uploading' | 'failed' | 'noFilm'}`,
): void {
	if (node) throw new Refusal(translateStored(text, { name: sourceName(node) }))
}

/** The nodes wired into this one that are making a picture, film or sound. */
export const sourcesAtWork = (nodeId: string, board: WiredNodes): CanvasNode[] =>
	sourceNodes(nodeId, board).filter((source) => isPendingAsset(assetSoonOf(source)?.assetUrl ?? ''))

/** Throws if one of the pictures is still being made. For jobs that can't wait for other jobs. */
export function refusePending({ id }: CanvasNode, board: WiredNodes, pictures: readonly string[]): void {
	const source = sourcesAtWork(id, board).find((source) => pictures.includes(assetSoonOf(source)!.assetUrl))
	refuseFor(source, 'source.atWork')
}

/**
 * Throws while a file is being uploaded into the node, or into one wired into it. The user would pay for a result
 * without that file.
 */
export function refuseWhileUploading(nodeId: string, board: WiredNodes): void {
	const own = board.nodes.filter(({ id }) => id === nodeId)
	const source = [...own, ...sourceNodes(nodeId, board)].find(({ id }) => isUploading(id))
	refuseFor(source, 'source.uploading')
}

/**
 * Throws if a wired node has failed and has no file to give, because the user would pay for a result without it. If the
 * job `hasWaited` for new files, the earlier files of failed nodes don't count.
 */
export function refuseWithoutSource(nodeId: string, { hasWaited }: { hasWaited: boolean }): void {
	const failed = sourceNodes(nodeId, useCanvas.getState()).find(
		(source) =>
			source.data?.status === 'failed' && lentKinds(source).length > 0 && (hasWaited || resultCount(source.data) === 0),
	)
	refuseFor(failed, 'source.failed')
}
