/** How many lines of a header or footer are removed at most. */
const MOST_LINES = 2
const NUMBER = /^[\s–—-]*(?:page\s*|第\s*)?\d{1,4}(?:\s*页)?[\s.–—-]*$/i

/** Removes the page numbers, headers and footers from the texts of a document's pages. */
export function withoutPageNumbers(pages: readonly string[]): string[] {
	let texts = pages.map((page) => linesOf(page))
	for (let round = 0; round < MOST_LINES; round++) {
		for (const at of [0, -1]) {
			const usual = usualForms(texts.map((lines) => lines.at(at)))
			texts = texts.map((lines, page) => {
				const line = lines.at(at) ?? ''
				const isMargin = NUMBER.test(line) || formsOf(line, page).some((form) => usual.has(form))
				return isMargin ? linesOf(lines.toSpliced(at, 1).join('\n')) : lines
			})
		}
	}
	return texts.map((lines) => lines.join('\n'))
}

const linesOf = (text: string): string[] => text.trim().split('\n')

function usualForms(lines: readonly (string | undefined)[]): Set<string> {
	const counts = new Map<string, number>()
	for (const form of lines.flatMap((line = '', page) => formsOf(line, page)))
		counts.set(form, (counts.get(form) ?? 0) + 1)
	return new Set([...counts].filter(([, count]) => count > 1 && count > lines.length / 2).map(([form]) => form))
}

/**
 * The line itself, and copies with one number replaced by its distance from the page's index. If this number counts the
 * pages, the copy is the same on all of them.
 */
const formsOf = (line: string, page: number): string[] => [
	line.trim(),
	...Array.from(line.matchAll(/\d+/g), ({ 0: number, index }) => {
		const distance = `#${Number(number) - page}#`
		return (line.slice(0, index) + distance + line.slice(index + number.length)).trim()
	}),
]
