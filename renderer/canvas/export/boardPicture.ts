import type { CanvasEdge, CanvasNode, Layer } from '#shared'
import { boardToSvg } from './boardToSvg'
import { followDownloadLink, offerDownload } from './offerDownload'

export function downloadBoardSvg(...board: Parameters<typeof boardToSvg>): void {
	const svg = boardToSvg(...board)
	if (svg) offerDownload('infinite-canvas-export.svg', new Blob([svg], { type: 'image/svg+xml' }))
}

/** The board's drawing as a PNG data URL, or nothing for an empty board. Fails when no surface is large enough. */
export async function boardSvgToPng(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	layers: readonly Layer[],
	scale = 1,
): Promise<string | undefined> {
	const svg = boardToSvg(nodes, edges, layers)
	if (!svg) return undefined
	const url = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
	try {
		const image = await loadImage(url)
		const surface = document.createElement('canvas')
		surface.width = Math.round(image.width * scale)
		surface.height = Math.round(image.height * scale)
		const context = surface.getContext('2d')
		if (!context) return undefined
		context.drawImage(image, 0, 0, surface.width, surface.height)
		return pictureOf(surface, context)
	} finally {
		URL.revokeObjectURL(url)
	}
}

/** Browsers don't complain about a surface beyond their limits: it merely stays empty. */
function pictureOf(surface: HTMLCanvasElement, context: CanvasRenderingContext2D): string {
	const { width, height } = surface
	const lastPixel = context.getImageData(width - 1, height - 1, 1, 1).data
	const picture = lastPixel[3] ? surface.toDataURL('image/png') : ''
	if (!picture.startsWith('data:image/png'))
		throw new Error(`The board is too large for a picture: ${width} × ${height}`)
	return picture
}

function loadImage(url: string): Promise<HTMLImageElement> {
	return new Promise((resolve, reject) => {
		const image = new Image()
		image.onload = () => resolve(image)
		image.onerror = () => reject(new Error('The drawing of the board cannot be shown'))
		image.src = url
	})
}

export function downloadCanvasPng(
	surface: HTMLCanvasElement | null | undefined,
	fileName = 'canvas-snapshot.png',
): void {
	if (surface) followDownloadLink(fileName, surface.toDataURL('image/png'))
}
