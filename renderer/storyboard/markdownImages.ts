const IMAGE = /!\[([^\]]*)\]\(\s*(\S+?)(?:\s+"[^"]*")?\s*\)/g

export interface TextImage {
	alt: string
	url: string
}

/** Kept as it is, fetched first, or of no use: only a page knows what a relative path leads to. */
export function imageUrlKind(url: string): 'inline' | 'remote' | 'drop' {
	if (/^(?:data:|vellora-asset:\/\/)/.test(url)) return 'inline'
	return /^https?:\/\//i.test(url) ? 'remote' : 'drop'
}

/** The pictures that a Markdown text embeds and that can be had. */
export const extractMarkdownImages = (text: string): TextImage[] =>
	[...text.matchAll(IMAGE)]
		.map(([, alt = '', url = '']) => ({ alt, url }))
		.filter(({ url }) => imageUrlKind(url) !== 'drop')

/** Leaves a numbered note where each picture stood; a model has no use for the bytes of one that the text itself holds. */
export function replaceMarkdownImages(text: string): string {
	let number = 0
	return text.replace(IMAGE, (_, _alt, url: string) => `[图${++number}: ${url.replace(/^(data:[^,]*),.*/s, '$1')}]`)
}
