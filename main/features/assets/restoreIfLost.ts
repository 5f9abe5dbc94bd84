import { access } from 'node:fs/promises'
import { parse } from 'node:path'
import { Subject } from 'rxjs'
import { fetchBackFromCloud } from '../storage/assetIndex'

/** The path of each asset that anybody wants to show or read, before it is looked for. */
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
