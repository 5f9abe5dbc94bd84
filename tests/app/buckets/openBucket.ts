import { onTestFinished } from 'vitest'
import { openStorage, upsertStorageConfig } from '../../../main/features/storage/store'
import type { StorageKind } from '../../../packages/shared'
import { startBucket } from './startBucket'

/** Starts a bucket and adds it to the settings, for tests that call the code of the main process directly. */
export async function openBucket(kind: StorageKind, settings: Partial<Parameters<typeof upsertStorageConfig>[0]> = {}) {
	const bucket = await startBucket(kind)
	onTestFinished(bucket.close)
	const { id } = await upsertStorageConfig({ ...bucket.config, ...settings })
	return { bucket, id, ...(await openStorage(id)) }
}
