import { isAssetUrl } from '../generation/assets'

/**
 * Matches a picture in a Markdown text, such as `![a cat](https://…)`. If the picture has characters that Markdown
 * parsers read in different ways, only its beginning `![` is matched.
 */
const PICTURE = /(!+)(\[(?:[^[\]\\`<]*\]\(([^\s\p{Cc}()<>\\`]+)(?: "[^"()[\]<>\\`\n]*")?\))?)/gu

/** The URLs of pictures in a Markdown text. */
export const picturesIn = (text: string): string[] => [...text.matchAll(PICTURE)].flatMap(([, , , url]) => url ?? [])

/**
 * Turns web pictures into links in a text that an agent or a text model has written. Loading a picture sends its URL to
 * a server, and the model may have put private data there. Pictures of the app and those with a known URL stay
 * pictures.
 */
export const linkPictures = (text: string, isKnown: (url: string) => boolean): string =>
	text.replace(PICTURE, (marked: string, marks: string, link: string, url = '') => {
		// Markdown can also name a picture's URL elsewhere in the text. The space after "!" makes a link of such a picture.
		// Code such as "![1, 2].includes(x)" still works with the space.
		if (!url) return `${marks} ${link}`
		return isAssetUrl(url) || isKnown(url) ? marked : link
	})
