import { type Asset, type CanvasNode, fewAtOnce, lentBy, textOf } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { readableUrl } from '../../core/pageBridge'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { NODE_COLOR } from './boardToSvg'

/**
 * Pictures get up to twice as many pixels in each direction as on the board, because the board may be exported at twice
 * its size.
 */
const SHARPNESS = 2
const MOST_PX = 1200
const LOAD_TIMEOUT_MS = 10_000
const AT_ONCE = 6

/**
 * Loads small copies of what nodes show, by node id; of a film, the first frame. The copies are data URLs, because an
 * SVG that is shown as an image can't load files. Files that can't be read are left out.
 */
export async function loadBoardMedia(nodes: readonly CanvasNode[]): Promise<Map<string, string>> {
	const inTurn = fewAtOnce(AT_ONCE)
	const copies = nodes.map(async (node) => {
		const asset = lentBy(node) ?? coverOf(node)
		if (!asset || asset.kind === 'audio') return []
		const copy = await inTurn(() => smallCopy(asset, node)).catch(() => undefined)
		return copy ? [[node.id, copy] as const] : []
	})
	return new Map((await Promise.all(copies)).flat())
}

/** The cover that a style node shows. `lentBy` doesn't return it, because a style lends no picture to other nodes. */
function coverOf({ data }: CanvasNode): Asset | undefined {
	const assetUrl = textOf(data?.coverAssetUrl)
	return assetUrl ? { assetUrl, kind: 'image' } : undefined
}

const pixelsFor = (side: number): number => Math.min(MOST_PX, SHARPNESS * side)

async function smallCopy(asset: Asset, node: CanvasNode): Promise<string> {
	try {
		return await copyOf(asset, node)
	} catch (error) {
		// If the page can't load a file, the main process may still be able to read it. After a timeout, which gives no
		// `Event`, the main process would get no answer either.
		if (!(error instanceof Event)) throw error
		const file = await Promise.race([ipcClient.assets.readInBucket.invoke({ url: asset.assetUrl }), tooLate()])
		if (!file) throw error
		const assetUrl = URL.createObjectURL(new Blob([new Uint8Array(file.bytes)], { type: file.mimeType }))
		return await copyOf({ ...asset, assetUrl }, node).finally(() => URL.revokeObjectURL(assetUrl))
	}
}

const tooLate = () => new Promise<never>((_, reject) => setTimeout(reject, LOAD_TIMEOUT_MS))

async function copyOf({ assetUrl, kind }: Asset, { width, height }: CanvasNode): Promise<string> {
	const media =
		kind === 'video' ? await loadFilm(assetUrl) : await loadPicture(thumbnailUrl(assetUrl, pixelsFor(width)))
	const [fullWidth, fullHeight] =
		media instanceof HTMLVideoElement
			? [media.videoWidth, media.videoHeight]
			: [media.naturalWidth, media.naturalHeight]
	const scale = Math.min(1, pixelsFor(Math.max(width, height)) / Math.max(fullWidth, fullHeight))
	const surface = document.createElement('canvas')
	surface.width = Math.max(1, Math.round(fullWidth * scale))
	surface.height = Math.max(1, Math.round(fullHeight * scale))
	const context = surface.getContext('2d')!
	context.fillStyle = NODE_COLOR
	context.fillRect(0, 0, surface.width, surface.height)
	context.drawImage(media, 0, 0, surface.width, surface.height)
	return surface.toDataURL('image/jpeg', 0.85)
}

function loadPicture(url: string): Promise<HTMLImageElement> {
	const image = new Image()
	image.crossOrigin = 'anonymous'
	return loaded(image, url, (tell) => image.addEventListener('load', tell))
}

function loadFilm(url: string): Promise<HTMLVideoElement> {
	const film = document.createElement('video')
	film.crossOrigin = 'anonymous'
	film.muted = true
	film.preload = 'auto'
	// When a film's first data has loaded, there may be no frame to draw yet, so this waits for a frame.
	return loaded(film, url, (tell) => film.requestVideoFrameCallback(tell))
}

function loaded<Media extends HTMLImageElement | HTMLVideoElement>(
	media: Media,
	url: string,
	whenSeen: (tell: () => void) => void,
) {
	return new Promise<Media>((resolve, reject) => {
		setTimeout(reject, LOAD_TIMEOUT_MS)
		media.addEventListener('error', reject)
		whenSeen(() => resolve(media))
		media.src = readableUrl(url)
	})
}
