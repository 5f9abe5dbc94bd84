import { errorText } from '#shared'
import { statusOf } from './line'
import { forgetUpload, openUploads } from './openUploads'
import { openStorage } from './store'

/** By then a bucket that still refuses has lost them, or is out of reach for good. */
const TRIED_FOR_MS = 7 * 24 * 60 * 60 * 1000

/**
 * Removes the parts that earlier runs left, once the keys can be read. Those of a bucket that doesn't answer wait for the
 * next start. Call it before anybody can upload a file.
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
