const WIDTHS = [160, 320, 540, 800, 1200, 1600]
const FALLBACK_WIDTH = 320
const MAX_PIXEL_RATIO = 2

/** The address of a stored picture at about the size it is shown in; other addresses stay as they are. */
export function thumbnailUrl(url: string, displayWidth: number): string {
	if (!url.startsWith('vellora-asset://')) return url
	const pixels = displayWidth * Math.min(window.devicePixelRatio, MAX_PIXEL_RATIO)
	const width = pixels > 0 ? WIDTHS.find((candidate) => candidate >= pixels) : FALLBACK_WIDTH
	return width ? `${url}${url.includes('?') ? '&' : '?'}w=${width}` : url
}
