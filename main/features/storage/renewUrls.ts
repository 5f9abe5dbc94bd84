import { whyOf } from '#shared'
import { expiryIn } from './browseBucket'
import { type BucketObject, type FileAddress, findIn, openBuckets, placeOf } from './findBucketObject'
import { SIGNED_URL_TTL_SEC } from './storagePort'
import type { OpenStorage } from './store'

interface ShownFile extends FileAddress {
	endsSoon: boolean
}

interface RenewedUrl {
	url: string
	/** Null for an address that never ends. */
	expiresAt: number | null
}

/** New addresses by the old ones. Those that are still good are left out, and those that lead to no bucket of the user's. */
export async function renewUrls(files: ShownFile[]): Promise<Record<string, RenewedUrl>> {
	const buckets = await openBuckets()
	const answers = new Map<string, Promise<boolean>>()
	const isTrusted = (storage: OpenStorage): Promise<boolean> => {
		const { configId } = storage.ctx
		const answer = answers.get(configId) ?? takesOurKey(storage)
		answers.set(configId, answer)
		return answer
	}
	const renewed: Record<string, RenewedUrl> = {}
	await Promise.all(
		files.map(async (file) => {
			const object = await findIn(buckets, file)
			if (!object || isGood(file, object) || !(await isTrusted(object))) return
			const { url, ctx } = object
			const isStable = ctx.cdnBase && url.startsWith(`${ctx.cdnBase}/`)
			renewed[file.url] = { url, expiresAt: isStable ? null : expiryIn(SIGNED_URL_TTL_SEC) }
		}),
	)
	return renewed
}

/** A signature ends with its key, whatever time it was given. */
const isGood = ({ url, endsSoon }: ShownFile, { url: today, ctx }: BucketObject): boolean =>
	!endsSoon && placeOf(url) === placeOf(today) && (url === today || url.includes(ctx.accessKeyId))

/** What is signed with a mistyped secret would outlast its correction by a week. */
const takesOurKey = ({ adapter, ctx }: OpenStorage): Promise<boolean> =>
	adapter.listObjects({ prefix: ctx.rootPrefix, limit: 1 }).then(
		() => true,
		// Whoever may not list files can read them all the same.
		(error) => typeof whyOf(error) === 'string',
	)
