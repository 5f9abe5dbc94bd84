import type { MediaBytes } from './contract'
import { sniffImageMime } from './http'
import { readImageList } from './openai/imageList'

/** The pictures of an answer that holds them, or tells their addresses; an error where there is none. */
export async function readPictures(...[list, failures]: Parameters<typeof readImageList>): Promise<MediaBytes[]> {
	const images = await readImageList(list.length > 0 ? list : [{}], failures)
	return images.map(({ bytes }) => ({ bytes, mimeType: sniffImageMime(bytes, ['png', 'jpeg', 'webp'], 'png') }))
}
