import { type CanvasNode, definedOnly } from '#shared'
import { textOf } from '../nodeFields'
import { materialOf, type WiredNodes } from '../references/upstreamAssets'

export function buildNGridRequest(node: CanvasNode, board: WiredNodes) {
	const { data = {} } = node
	return definedOnly({
		prompt: textOf(data.prompt) ?? '',
		ratio: textOf(data.aspectRatio) ?? '1:1',
		chosenRatio: textOf(data.chosenRatio),
		resolution: textOf(data.resolution) ?? '2K',
		refAssetUrls: materialOf(node, board).images,
	})
}

/** What a style node asks for to redraw a picture: its own one, else the first that is wired into it. */
export function buildStyleRequest(node: CanvasNode, board: WiredNodes) {
	const { data = {} } = node
	const upstreamAssetUrl = textOf(data.upstreamAssetUrl) ?? materialOf(node, board).images[0]
	return {
		prompt: String(data.positivePrompt ?? data.stylePrompt ?? '').trim(),
		ratio: textOf(data.aspectRatio),
		resolution: textOf(data.resolution) ?? '2K',
		upstreamAssetUrl,
		refAssetUrls: upstreamAssetUrl ? [upstreamAssetUrl] : [],
	}
}
