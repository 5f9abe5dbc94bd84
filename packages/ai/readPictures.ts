import type { MediaResult } from './contract'
import { sniffImageMime } from './http'
import { readImageList } from './openai/imageList'

/** The pictures of an answer that holds them, or tells their addresses; an error where there is none. */
export const readPictures = (...[list, failures]: Parameters<typeof readImageList>): Promise<MediaResult> =>
	readImageList(list, failures, (bytes) => sniffImageMime(bytes, ['png', 'jpeg', 'webp'], 'png'))
