import { isLocalAssetUrl } from '#shared'
import { ipcClient } from '../../core/ipcClient'

/** For whoever keeps a picture for good. The address of one elsewhere may expire, and is lent to nobody: it is copied here. */
export const storedPicture = async (url: string): Promise<string> =>
	isLocalAssetUrl(url) ? url : (await ipcClient.assets.importFromUrl.invoke({ url })).assetUrl
