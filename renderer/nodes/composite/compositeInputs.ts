import type { CanvasNode } from '#shared'
import type { ipcClient } from '../../core/ipcClient'
import { textOf } from '../nodeFields'
import type { UpstreamAsset } from '../references/upstreamAssets'

type GridMergeRequest = Parameters<typeof ipcClient.merge.gridMerge.invoke>[0]
export type CompositeMode = GridMergeRequest['mode']

/** What goes into a picture of all, and into a film. */
export function compositeInputs(assets: readonly UpstreamAsset[], mode: CompositeMode) {
	const urlsOf = (kind: UpstreamAsset['kind']) =>
		assets.filter((asset) => asset.kind === kind).map(({ assetUrl }) => assetUrl)
	return mode === 'grid'
		? { assetUrls: [...urlsOf('image'), ...urlsOf('video')], outKind: 'image' as const }
		: { assetUrls: urlsOf('video'), outKind: 'video' as const }
}

export const COMPOSITE_RATIOS = ['16:9', '9:16', '1:1'] as const
export const compositeRatio = ({ data }: CanvasNode): GridMergeRequest['ratio'] =>
	COMPOSITE_RATIOS.find((ratio) => ratio === textOf(data?.ratio)) ?? '9:16'

export interface SkippedInput {
	name: string
	url: string
	reason: string
}

/** What could not be read for the last result, as far as it is still wired into the node. */
export function skippedInputs({ data }: CanvasNode, assets: readonly UpstreamAsset[]): SkippedInput[] {
	const skipped: unknown[] = Array.isArray(data?.skipped) ? data.skipped : []
	return skipped.flatMap((input) => {
		const { url, reason } = Object(input)
		const asset = assets.find(({ assetUrl }) => assetUrl === url)
		return asset ? [{ name: asset.name, url: asset.assetUrl, reason: String(reason) }] : []
	})
}
