/** Few, so that each picture has few copies on disk. */
const THUMB_WIDTHS = [160, 320, 540, 800, 1200, 1600]
const UNKNOWN_SIZE_WIDTH = 320
const MAX_PIXEL_RATIO = 2

/**
 * The address of a stored picture at about the size it is shown in. Other addresses stay as they are. If the file is
 * gone, a copy in the user's bucket is fetched. For a job record (`isRecord`) it isn't, because scrolling through the
 * records would fetch them all.
 */
export function thumbnailUrl(url: string, displayWidth: number, { isRecord = false } = {}): string {
	if (!url.startsWith('vellora-asset://')) return url
	const width = thumbnailWidthFor(displayWidth)
	const query = [width && `w=${width}`, isRecord && 'record=1'].filter(Boolean).join('&')
	return query ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url
}

/** `undefined` if no copy is large enough, so that the picture itself has to be shown. */
export function thumbnailWidthFor(displayWidth: number): number | undefined {
	if (!Number.isFinite(displayWidth) || displayWidth <= 0) return UNKNOWN_SIZE_WIDTH
	const pixels = displayWidth * Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO)
	return THUMB_WIDTHS.find((width) => width >= pixels)
}
