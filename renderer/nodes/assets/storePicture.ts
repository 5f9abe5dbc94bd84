import { isLocalAssetUrl } from '#shared'
import { ipcClient } from '../../core/ipcClient'

/**
 * The picture's URL on this computer, for pictures that are kept for good. A picture from the web is copied first,
 * because its URL may expire and because styles only use local pictures as references.
 */
export const storePicture = async (url: string): Promise<string> =>
	isLocalAssetUrl(url) ? url : (await ipcClient.assets.importFromUrl.invoke({ url })).assetUrl
