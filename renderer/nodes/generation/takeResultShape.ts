import { type CanvasNode, gridOf, isAssetUrl, lendsOf } from '#shared'
import { nodeById } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { ipcClient } from '../../core/ipcClient'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { kindOfType } from '../kinds/nodeKinds'
import { textOf, textsOf } from '../nodeFields'

const LOAD_TIMEOUT_MS = 5000
/** Pictures that the app has stored are loaded as small copies, which have the same aspect ratio. */
const PICTURE_WIDTH = 320
/** Two aspect ratios count as equal if they differ by less than this factor. The difference is hardly visible. */
const TOLERANCE = 1.05

/** Does media of this ratio, height over width, fill the box without losing anything that matters? */
export function fillsBox(ratio: number, { width, height }: { width: number; height: number }): boolean {
	const stretch = (ratio * width) / height
	return Math.max(stretch, 1 / stretch) < TOLERANCE
}

/**
 * Gives the node the aspect ratio of the file that it shows, and keeps its area. Uploaded files can have any ratio, and
 * models don't always keep to the requested one. The ratio for the node's next generation stays as it is.
 */
export async function takeResultShape(nodeId: string): Promise<void> {
	const node = nodeById(nodeId)
	const shown = node && shownResult(node)
	const ratio = shown && (await heightRatioOfFile(shown))
	if (!ratio) return
	amendNode(nodeId, (node) => (shownResult(node)?.url === shown.url ? withRatio(node, ratio) : node))
}

/** As `takeResultShape`, for a node that isn't on a canvas yet. */
export async function inResultShape(node: CanvasNode): Promise<CanvasNode> {
	const shown = shownResult(node)
	const ratio = shown && (await heightRatioOfFile(shown))
	return ratio ? withRatio(node, ratio) : node
}

function withRatio(node: CanvasNode, ratio: number): CanvasNode {
	if (fillsBox(ratio, node)) return node
	const width = Math.sqrt((node.width * node.height) / ratio)
	return { ...node, width: Math.round(width), height: Math.round(width * ratio) }
}

interface MediaFile {
	url: string
	isFilm: boolean
}

/** The one result that gives the node its shape. */
function shownResult(node: CanvasNode): MediaFile | undefined {
	const { isShapedByRatio, types } = kindOfType(node.type)
	const [key, kind] = lendsOf(types[0]!)[0] ?? []
	if (!isShapedByRatio || !key || gridOf(node).expanded) return undefined
	const url = textsOf(node.data?.assetUrls)[0] ?? textOf(node.data?.[key])
	return url === undefined ? undefined : { url, isFilm: kind === 'video' }
}

/** Height over width. If the page can't show a film, such as one in H.265, ffmpeg reads its size. */
export async function heightRatioOfFile(file: MediaFile): Promise<number | undefined> {
	const ratio = await heightRatioOf(file)
	// Films in buckets are left out, because the main process would have to download them whole.
	if (ratio || !file.isFilm || !isAssetUrl(file.url)) return ratio
	const film = await ipcClient.video.facts.invoke({ assetUrl: file.url }).catch(() => undefined)
	return film && film.width > 0 && film.height > 0 ? film.height / film.width : undefined
}

/** Height over width. `undefined` if the page can't show the file, or can't load it in time. */
export async function heightRatioOf({ url, isFilm }: MediaFile): Promise<number | undefined> {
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
