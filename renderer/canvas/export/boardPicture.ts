import type { Board, CanvasEdge, CanvasNode, Layer } from '#shared'
import { loadBoardMedia } from './boardMedia'
import { boardToSvg } from './boardToSvg'
import { saveToDownloads } from './saveToDownloads'

/** Returns the path of the saved file, or `undefined` if the board is empty. */
export async function downloadBoardSvg({ nodes, edges, layers }: Board): Promise<string | undefined> {
	const svg = boardToSvg(nodes, edges, layers, await loadBoardMedia(nodes))
	return svg && saveToDownloads('infinite-canvas-export.svg', new Blob([svg], { type: 'image/svg+xml' }))
}

/** Returns the path of the saved file, or `undefined` if the board is empty. */
export async function downloadBoardPng({ nodes, edges, layers }: Board): Promise<string | undefined> {
	const url = await boardSvgToPng(nodes, edges, layers, 2)
	return url && saveToDownloads('canvas-snapshot.png', await (await fetch(url)).blob())
}

/** The browser allows four times as many pixels, but they take a gigabyte of memory and half a minute. */
const MOST_PIXELS = 2 ** 26
const LONGEST_SIDE = 32_767

/** The board as a PNG data URL, scaled down if it would be too large. `undefined` if the board is empty. */
export async function boardSvgToPng(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	layers: readonly Layer[],
	scale = 1,
): Promise<string | undefined> {
	const svg = boardToSvg(nodes, edges, layers, await loadBoardMedia(nodes))
	if (!svg) return undefined
	const url = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
	try {
		const image = await loadImage(url)
		const { width, height } = image
		const fitting = Math.min(scale, LONGEST_SIDE / Math.max(width, height), Math.sqrt(MOST_PIXELS / (width * height)))
		const surface = document.createElement('canvas')
		surface.width = Math.max(1, Math.floor(width * fitting))
		surface.height = Math.max(1, Math.floor(height * fitting))
		const context = surface.getContext('2d')
		if (!context) return undefined
		context.drawImage(image, 0, 0, surface.width, surface.height)
		return pictureOf(surface, context)
	} finally {
		URL.revokeObjectURL(url)
	}
}

/**
 * Returns the surface as a PNG data URL. Throws if the surface is empty, because browsers report no error when there is
 * too little memory for one.
 */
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
