import { access } from 'node:fs/promises'
import { parse } from 'node:path'
import { Subject } from 'rxjs'
import { fetchBackFromCloud } from '../storage/assetIndex'

/** Emits the path of each asset that is about to be shown or read. */
export const askedAssets = new Subject<string>()

/** An asset whose file is gone comes back from its copy in the user's bucket, if there is one. */
export async function restoreIfLost(path: string): Promise<void> {
	askedAssets.next(path)
	const isThere = await access(path).then(
		() => true,
		() => false,
	)
	if (!isThere) await fetchBackFromCloud(parse(path).name, path)
}
