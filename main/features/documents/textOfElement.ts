/** The HTML elements that begin a new line, as far as documents use them. */
const BLOCKS = new Set(
	`ADDRESS ARTICLE ASIDE BLOCKQUOTE BODY CAPTION CENTER DD DETAILS DIV DL DT FIGCAPTION FIGURE FOOTER FORM H1 H2 H3 H4
	H5 H6 HEADER HR LI MAIN NAV OL P PRE SECTION SUMMARY TABLE TR UL`.split(/\s+/),
)
const UNSEEN = new Set(['HEAD', 'NOSCRIPT', 'SCRIPT', 'STYLE', 'TEMPLATE', 'TITLE'])

/** The text with its line breaks. `textContent` would join the lines. */
export function textOfElement(root: Node): string {
	const lines = ['']
	const write = (words: string) => {
		lines[lines.length - 1] += words
	}
	// Does nothing on a blank line, so nested blocks such as `<div><p>` begin one line together.
	const startLine = () => lines.at(-1)?.trim() && lines.push('')
	const read = (node: Node, isPreformatted: boolean) => {
		const { nodeName, nodeValue, childNodes } = node
		if (nodeName === '#text') {
			// Within `PRE`, `x\n y` ends the current line with `x` and begins another with ` y`.
			// Elsewhere the same text becomes `x y` on one line.
			const [first = '', ...more] = isPreformatted
				? (nodeValue ?? '').split(/\r?\n/)
				: [(nodeValue ?? '').replace(/\s+/g, ' ')]
			write(first)
			lines.push(...more)
		}
		if (UNSEEN.has(nodeName)) return
		const isBlock = BLOCKS.has(nodeName)
		if (isBlock) startLine()
		for (const child of childNodes) read(child, isPreformatted || nodeName === 'PRE')
		if (isBlock) startLine()
		// `P` adds a line besides the one from `startLine`, so `<p>A</p><p>B</p>` gives `A`, an
		// empty line and `B`. Two `BR` in a row leave an empty line too.
		if (nodeName === 'BR' || nodeName === 'P') lines.push('')
		if (nodeName === 'TD' || nodeName === 'TH') write(' ')
	}
	read(root, false)
	return lines
		.map((line) => line.trim())
		.join('\n')
		.replace(/\n{3,}/g, '\n\n')
		.trim()
}
