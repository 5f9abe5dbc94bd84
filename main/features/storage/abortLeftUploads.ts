import { errorText } from '#shared'
import { statusOf } from './connection'
import { forgetUpload, openUploads } from './openUploads'
import { openStorage } from './store'

/** For how long the app tries to remove the parts of an upload. After that, a bucket that still refuses is given up. */
const TRIED_FOR_MS = 7 * 24 * 60 * 60 * 1000

/**
 * Removes the parts that uploads of earlier runs have left in buckets. `unlocked` resolves once the buckets' keys can
 * be read. If a bucket doesn't answer, the next start tries again. Call this before any new upload can begin.
 */
export async function abortLeftUploads(unlocked?: Promise<void>): Promise<void> {
	const left = await openUploads()
	await unlocked
	for (const { configId, key, uploadId, begunAt } of left) {
		try {
			const { adapter } = await openStorage(configId)
			await adapter.abortUpload(key, uploadId)
		} catch (error) {
			const isGone = statusOf(error) === 404
			if (isGone || Date.now() - begunAt > TRIED_FOR_MS) await forgetUpload(uploadId)
			if (isGone) continue
			console.error(`[storage] the parts of ${key} stay in the bucket: ${errorText(error)}`)
		}
	}
}
