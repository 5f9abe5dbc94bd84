import { setTimeout as pause } from 'node:timers/promises'
import { errorText, fewAtOnce } from '#shared'
import { uploadThroughIndex } from './assetIndex'
import { copyStorageConfigId } from './store'

/**
 * How long a new asset waits for its copy. A slower copy continues in the background, because the user wants to see the
 * picture.
 */
const PATIENCE_MS = 3000

const inTurn = fewAtOnce(3)

/**
 * Copies a new asset into the user's bucket, if there is one. Errors are only logged, because the asset works without a
 * copy.
 */
export async function copyToCloud(fileId: string, path: string): Promise<void> {
	const configId = await copyStorageConfigId()
	if (configId === undefined) return
	const copying = inTurn(() => uploadThroughIndex({ fileId, path, configId })).catch((error) => {
		console.error(`[assets] cloud write-through failed for ${fileId} (kept on local disk): ${errorText(error)}`)
	})
	await Promise.race([copying, pause(PATIENCE_MS, undefined, { ref: false })])
}
