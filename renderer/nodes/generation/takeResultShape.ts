import type { CanvasNode } from '#shared'
import { thumbnailUrl } from '../../app/thumbnailUrl'
import { mediaKindOfType } from '../../canvas/registry/nodeRegistry'
import { nodeById } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { textOf, textsOf } from '../nodeFields'
import { gridOf } from './results'

const LOAD_TIMEOUT_MS = 5000
/** A small copy tells the shape too. */
const PICTURE_WIDTH = 320
/** Smaller differences don't show. */
const TOLERANCE = 1.05

/** Does media of this ratio, height over width, fill the box without losing anything that matters? */
export function fillsBox(ratio: number, { width, height }: { width: number; height: number }): boolean {
	const stretch = (ratio * width) / height
	return Math.max(stretch, 1 / stretch) < TOLERANCE
}

/**
 * Own pictures have any shape, and models don't always keep to the ratio that they were asked for: the node takes the
 * shape of what it shows, in as much room as it has. What it asks for next stays as it is chosen.
 */
export async function takeResultShape(nodeId: string): Promise<void> {
	const node = nodeById(nodeId)
	const url = node && shownUrl(node)
	const ratio = url && (await heightRatioOf(url, mediaKindOfType(node.type) === 'video'))
	if (!ratio) return
	amendNode(nodeId, (node) => {
		if (shownUrl(node) !== url || fillsBox(ratio, node)) return node
		const width = Math.sqrt((node.width * node.height) / ratio)
		return { ...node, width: Math.round(width), height: Math.round(width * ratio) }
	})
}

/** Of the one result that the node shows. */
function shownUrl(node: CanvasNode): string | undefined {
	const kind = mediaKindOfType(node.type)
	if (!kind || gridOf(node).expanded) return undefined
	return textsOf(node.data?.assetUrls)[0] ?? textOf(node.data?.[`${kind}Url`])
}

/** Height over width; nothing where the file can't be read. */
async function heightRatioOf(url: string, isFilm: boolean): Promise<number | undefined> {
	const media = isFilm ? document.createElement('video') : new Image()
	await new Promise((resolve) => {
		media.onload = media.onerror = media.onloadedmetadata = resolve
		setTimeout(resolve, LOAD_TIMEOUT_MS)
		media.src = isFilm ? url : thumbnailUrl(url, PICTURE_WIDTH)
	})
	const [width, height] =
		media instanceof HTMLVideoElement
			? [media.videoWidth, media.videoHeight]
			: [media.naturalWidth, media.naturalHeight]
	return width > 0 && height > 0 ? height / width : undefined
}
