/** Returns the texts whose contrast with their background is below 4.5 : 1. This function runs in a page. */
export function findFaintTexts(): string[] {
	// One pixel does all the colour work: the browser reads any CSS colour and blends transparent
	// ones by itself.
	const context = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
	const paint = (color: string) => {
		context.fillStyle = color
		context.fillRect(0, 0, 1, 1)
	}
	const luminance = () => {
		// Turns sRGB bytes into linear light before weighting them. White gives 1 and black 0, so
		// their contrast is 1.05 / 0.05 = 21.
		const [r = 0, g = 0, b = 0] = [...context.getImageData(0, 0, 1, 1).data].map((byte) => {
			const c = byte / 255
			return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
		})
		return 0.2126 * r + 0.7152 * g + 0.0722 * b
	}
	const contrastOver = (backdrop: string, layers: Element[], color: string): number => {
		// Paints from the outermost layer inwards. The background has to be measured before the
		// text colour covers the pixel.
		paint(backdrop)
		for (const layer of layers) paint(getComputedStyle(layer).backgroundColor)
		const behind = luminance()
		paint(color)
		const text = luminance()
		return (Math.max(behind, text) + 0.05) / (Math.min(behind, text) + 0.05)
	}
	const layersOf = (element: Element): Element[] => {
		const layers: Element[] = []
		for (let layer: Element | null = element; layer; layer = layer.parentElement) layers.unshift(layer)
		return layers
	}
	const hasText = (element: Element) =>
		[...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.textContent?.trim())
	const isOff = (element: Element) => element.closest(':disabled, [data-disabled], [aria-disabled=true]') !== null

	const faint = new Set<string>()
	for (const element of document.body.querySelectorAll('*')) {
		// Only elements with text of their own count, or each wrapper would be reported for the
		// texts inside it.
		if (!hasText(element) || isOff(element) || !element.checkVisibility()) continue
		const layers = layersOf(element)
		// Behind a floating surface there may be a picture of any colour, so black and white are tried.
		const floating = layers.findLastIndex((layer) => getComputedStyle(layer).backdropFilter !== 'none')
		// Painting starts at the innermost floating layer. Without one the index is -1, which
		// becomes 0, so all layers are painted.
		const contrasts = ['black', 'white'].map((backdrop) =>
			contrastOver(backdrop, layers.slice(Math.max(0, floating)), getComputedStyle(element).color),
		)
		// The worse backdrop decides.
		const least = Math.min(...contrasts)
		if (least < 4.5) faint.add(`${element.textContent?.trim().slice(0, 40)}: ${least.toFixed(2)}`)
	}
	return [...faint]
}
