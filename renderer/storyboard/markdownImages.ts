const IMAGE = /!\[([^\]]*)\]\(\s*(\S+?)(?:\s+"[^"]*")?\s*\)/g

export interface TextImage {
	alt: string
	url: string
}

/**
 * `inline` pictures are kept as they are, `remote` ones are downloaded first. Others are dropped, such as relative
 * paths.
 */
export function imageUrlKind(url: string): 'inline' | 'remote' | 'drop' {
	if (/^(?:data:|vellora-asset:\/\/)/.test(url)) return 'inline'
	return /^https?:\/\//i.test(url) ? 'remote' : 'drop'
}

/** The pictures that a Markdown text embeds, without those that `imageUrlKind` drops. */
export const extractMarkdownImages = (text: string): TextImage[] =>
	[...text.matchAll(IMAGE)]
		.map(([, alt = '', url = '']) => ({ alt, url }))
		.filter(({ url }) => imageUrlKind(url) !== 'drop')

/**
 * Replaces each picture with a numbered note. The data of `data:` addresses is left out, because a text model can't use
 * it.
 */
export function replaceMarkdownImages(text: string): string {
	let number = 0
	return text.replace(IMAGE, (_, _alt, url: string) => `[图${++number}: ${url.replace(/^(data:[^,]*),.*/s, '$1')}]`)
}
