/**
 * Matches a style sheet or script with its content, a comment, or a tag. One without an end reaches to the end of the
 * page. Otherwise a page with many of these would be searched to its end for each one.
 */
const MARKUP = /<(style|script)\b.*?(?:<\/\1>|$)|<!--.*?(?:-->|$)|<[^>]*(?:>|$)/gis

const SIGNS: Partial<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }

/** The text of a web page in one line, without its markup. Any other text is returned unchanged. */
export function textOfPage(text: string): string {
	if (!/^\s*<(!doctype|!--|\?xml|html|head|body)\b/i.test(text)) return text
	return text
		.replace(MARKUP, ' ')
		.replace(/&#(\d{1,5});/g, (_, code) => String.fromCharCode(Number(code)))
		.replace(/&(\w+);/g, (entity, name) => SIGNS[name] ?? entity)
		.replace(/\s+/g, ' ')
		.trim()
}
