/** A style sheet or a script with all that it holds, a comment, or a tag. One that never ends goes on to the page's end. */
const MARKUP = /<(style|script)\b.*?(?:<\/\1>|$)|<!--.*?(?:-->|$)|<[^>]*(?:>|$)/gis

const SIGNS: Partial<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }

/** What a web page says, in one line. Any other text stays as it is. */
export function textOfPage(text: string): string {
	if (!/^\s*<(!doctype|!--|\?xml|html|head|body)\b/i.test(text)) return text
	return text
		.replace(MARKUP, ' ')
		.replace(/&#(\d{1,5});/g, (_, code) => String.fromCharCode(Number(code)))
		.replace(/&(\w+);/g, (entity, name) => SIGNS[name] ?? entity)
		.replace(/\s+/g, ' ')
		.trim()
}
