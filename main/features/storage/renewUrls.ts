import { whyOf } from '#shared'
import { type ShownUrl, signShownUrl } from './browseBucket'
import { type FileAddress, findIn, openBuckets } from './findBucketObject'
import type { OpenStorage } from './store'

interface ShownFile extends FileAddress {
	endsSoon: boolean
}

/** New addresses by the old ones. Those that are still good are left out, and those that lead to no bucket of the user's. */
export async function renewUrls(files: ShownFile[]): Promise<Record<string, ShownUrl>> {
	const buckets = await openBuckets()
	const answers = new Map<string, Promise<boolean>>()
	const isTrusted = (storage: OpenStorage): Promise<boolean> => {
		const { configId } = storage.ctx
		const answer = answers.get(configId) ?? takesOurKey(storage)
		answers.set(configId, answer)
		return answer
	}
	const renewed: Record<string, ShownUrl> = {}
	await Promise.all(
		files.map(async (file) => {
			const object = await findIn(buckets, file)
			if (!object || (object.works && !file.endsSoon) || !(await isTrusted(object))) return
			renewed[file.url] = await signShownUrl(object, object.key)
		}),
	)
	return renewed
}

/** What is signed with a mistyped secret would outlast its correction by a week. */
const takesOurKey = ({ adapter, ctx }: OpenStorage): Promise<boolean> =>
	adapter.listObjects({ prefix: ctx.rootPrefix, limit: 1 }).then(
		() => true,
		// Whoever may not list files can read them all the same.
		(error) => typeof whyOf(error) === 'string',
	)
