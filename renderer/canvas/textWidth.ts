const FONT = 'system-ui, sans-serif'

let ruler: OffscreenCanvasRenderingContext2D | null | undefined
const widths = new Map<string, number>()

/**
 * The width of a bold letter, in multiples of the font size. Cached, because the same letters appear in many labels.
 */
export function letterWidth(letter: string): number {
	const known = widths.get(letter)
	if (known !== undefined) return known
	ruler ??= new OffscreenCanvas(1, 1).getContext('2d')
	if (!ruler) return 0
	ruler.font = `bold 100px ${FONT}`
	const width = ruler.measureText(letter).width / 100
	widths.set(letter, width)
	return width
}

export const textWidth = (text: string): number => [...text].reduce((sum, letter) => sum + letterWidth(letter), 0)
