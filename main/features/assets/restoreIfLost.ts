import { access } from 'node:fs/promises'
import { parse } from 'node:path'
import { Subject } from 'rxjs'
import { fetchBackFromCloud } from '../storage/assetIndex'

/** Emits the path of each asset that `restoreIfLost` is called for. These assets are about to be shown or read. */
export const askedAssets = new Subject<string>()

/** If the asset's file is gone, tries to restore it from its copy in the user's bucket. */
export async function restoreIfLost(path: string): Promise<void> {
	askedAssets.next(path)
	const isThere = await access(path).then(
		() => true,
		() => false,
	)
	if (!isThere) await fetchBackFromCloud(parse(path).name, path)
}
