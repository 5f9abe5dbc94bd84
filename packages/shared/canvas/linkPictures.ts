import { isAssetUrl } from '../generation/assets'

/**
 * Matches a picture in a Markdown text. Only its beginning is matched if the rest has characters for which a Markdown
 * parser might end the picture elsewhere.
 */
const PICTURE = /(!+)(\[(?:[^[\]\\`<]*\]\(([^\s\p{Cc}()<>\\`]+)(?: "[^"()[\]<>\\`\n]*")?\))?)/gu

/** The URLs of pictures in a Markdown text. */
export const picturesIn = (text: string): string[] => [...text.matchAll(PICTURE)].flatMap(([, , , url]) => url ?? [])

/**
 * Turns web pictures into links in a text that an agent or a text model has written. Loading a picture sends its whole
 * URL to a server, and the model may have put private data there. A link is opened only by a click. A picture stays one
 * if `PICTURE` finds its URL, and that belongs to a file of the app or `isKnown`.
 */
export const linkPictures = (text: string, isKnown: (url: string) => boolean): string =>
	text.replace(PICTURE, (marked: string, marks: string, link: string, url = '') => {
		// Markdown can also name a picture's URL elsewhere in the text. The space after "!" makes a link of such a picture.
		// Code such as "![1, 2].includes(x)" still works with the space.
		if (!url) return `${marks} ${link}`
		return isAssetUrl(url) || isKnown(url) ? marked : link
	})
