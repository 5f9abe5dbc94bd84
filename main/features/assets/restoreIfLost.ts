import { access } from 'node:fs/promises'
import { parse } from 'node:path'
import { fetchBackFromCloud } from '../storage/assetIndex'

/** An asset whose file is gone comes back from its copy in the user's bucket, if there is one. */
export async function restoreIfLost(path: string): Promise<void> {
	const isThere = await access(path).then(
		() => true,
		() => false,
	)
	if (!isThere) await fetchBackFromCloud(parse(path).name, path)
}
