import { isReason, whyOf } from '#shared'
import { type ShownUrl, signShownUrl } from './browseBucket'
import { type FileAddress, findIn, openBuckets } from './findBucketObject'
import type { StoragePort } from './storagePort'
import type { OpenStorage } from './store'

interface ShownFile extends FileAddress {
	endsSoon: boolean
}

/**
 * Renews the addresses of files in the user's buckets, unless they fit the current settings and don't end soon. The
 * result has the new address for each old one that was renewed.
 */
export async function renewUrls(files: ShownFile[]): Promise<Record<string, ShownUrl>> {
	const buckets = await openBuckets()
	const answers = new Map<StoragePort, Promise<boolean>>()
	const isTrusted = (storage: OpenStorage): Promise<boolean> => {
		const answer = answers.get(storage.adapter) ?? takesOurKey(storage)
		answers.set(storage.adapter, answer)
		return answer
	}
	const renewed: Record<string, ShownUrl> = {}
	await Promise.all(
		files.map(async (file) => {
			const object = await findIn(buckets, file)
			if (!object || object.isSilent || (object.works && !file.endsSoon) || !(await isTrusted(object))) return
			renewed[file.url] = await signShownUrl(object, object.key)
		}),
	)
	return renewed
}

/**
 * Whether new addresses may be signed with the stored key. Those signed with a mistyped secret would stay on the boards
 * for a week, even if the user corrects the secret at once.
 */
const takesOurKey = ({ adapter, ctx }: OpenStorage): Promise<boolean> =>
	adapter.listObjects({ prefix: ctx.rootPrefix, limit: 1 }).then(
		() => true,
		// A key that may not list files may still be allowed to read them. An error without a known reason doesn't show
		// that the key is wrong.
		(error) => isReason(error, 'storageNotAllowed') || typeof whyOf(error) === 'string',
	)
