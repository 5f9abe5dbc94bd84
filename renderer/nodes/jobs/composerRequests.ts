import { type CanvasNode, definedOnly } from '#shared'
import { picturesFor, runnerOf } from '../models'
import { textOf, unique } from '../nodeFields'
import { materialOf, type WiredNodes } from '../references/upstreamAssets'

export function buildNGridRequest(node: CanvasNode, board: WiredNodes) {
	const { data = {} } = node
	const { images, libraries, look } = materialOf(node, board)
	// All wired pictures are sent. The other pictures of wired libraries are added as long as the model takes more.
	const most = Math.max(images.length, picturesFor(runnerOf(node, 'image-to-image'), 'Image'))
	return definedOnly({
		prompt: textOf(data.prompt) ?? '',
		styleLine: look?.line,
		ratio: textOf(data.aspectRatio) ?? '1:1',
		chosenRatio: textOf(data.chosenRatio),
		resolution: textOf(data.resolution) ?? '2K',
		// The pictures of a style are left out, because they would become a part of the new picture.
		refAssetUrls: unique([...images, ...libraries.flat()]).slice(0, most),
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
