import { isAssetUrl } from '../generation/assets'

/** A picture in a Markdown text, else only its beginning. No part may hold a character that could end the picture elsewhere. */
const PICTURE = /(!+)(\[(?:[^[\]\\`<]*\]\(([^\s\p{Cc}()<>\\`]+)(?: "[^"()[\]<>\\`\n]*")?\))?)/gu

/** The addresses of the pictures that a Markdown text shows. */
export const picturesIn = (text: string): string[] => [...text.matchAll(PICTURE)].flatMap(([, , , url]) => url ?? [])

/**
 * For what agents and text models write: pictures of the web become links, which only a click follows. Loading one tells
 * its server whatever stands in its address. Pictures with a known address stay, also if their description is a new one.
 */
export const linkPictures = (text: string, isKnown: (url: string) => boolean): string =>
	text.replace(PICTURE, (marked: string, marks: string, link: string, url = '') => {
		// Code such as "![1, 2].includes(x)" keeps its meaning. The blank stays even so, because an address may follow later.
		if (!url) return `${marks} ${link}`
		return isAssetUrl(url) || isKnown(url) ? marked : link
	})
