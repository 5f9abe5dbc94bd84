import type { MediaResult } from './contract'
import { sniffImageMime } from './http'
import { readImageList } from './openai/imageList'

/** Reads the pictures of an answer, which contains their data or addresses. Throws if the first entry has none. */
export const readPictures = (...[list, options, failures]: Parameters<typeof readImageList>): Promise<MediaResult> =>
	readImageList(list, options, failures, (bytes) => sniffImageMime(bytes, ['png', 'jpeg', 'webp'], 'png'))
