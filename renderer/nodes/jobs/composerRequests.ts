import { type CanvasNode, definedOnly } from '#shared'
import { textOf } from '../nodeFields'
import { materialOf, type WiredNodes } from '../references/upstreamAssets'

export function buildNGridRequest(node: CanvasNode, board: WiredNodes) {
	const { data = {} } = node
	const { images, look } = materialOf(node, board)
	return definedOnly({
		prompt: textOf(data.prompt) ?? '',
		styleLine: look?.line,
		ratio: textOf(data.aspectRatio) ?? '1:1',
		chosenRatio: textOf(data.chosenRatio),
		resolution: textOf(data.resolution) ?? '2K',
		// A style's own picture would become a part of this one.
		refAssetUrls: images,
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
