import { isAssetUrl } from '../generation/assets'

/** A picture in a Markdown text, else only its beginning. It holds no sign that could give it another end. */
const PICTURE = /(!+)(\[(?:[^[\]\\`<]*\]\(([^\s\p{Cc}()<>\\`]+)\))?)/gu

/**
 * For what agents and text models write: pictures of the web become links, which only a click follows. Loading one tells
 * its server whatever stands in its address. Those that are known stay, given as they stand in the text.
 */
export const linkPictures = (text: string, isKnown: (picture: string) => boolean): string =>
	text.replace(PICTURE, (marked: string, marks: string, link: string, url = '') => {
		// Code such as "![1, 2].includes(x)" keeps its meaning. The blank stays even so, because an address may follow later.
		if (!url) return `${marks} ${link}`
		return isAssetUrl(url) || isKnown(`!${link}`) ? marked : link
	})
