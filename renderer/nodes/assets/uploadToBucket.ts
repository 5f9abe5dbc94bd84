import { mimeCategory, type NodeData, newUuid, resolveMime, type StorageConfigView, type TransferEvent } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import type { Loading } from './nodeUploads'

export interface UploadedFile {
	url: string
	key: string
	/** What the node stores, so that the URL can be renewed before it expires. */
	source: NodeData
}

/** The bucket for files that the user puts into nodes. It is the default one, or another if that can't be used. */
export async function pickUploadStorage(): Promise<StorageConfigView | undefined> {
	const configs = await ipcClient.storage.listConfigs.invoke().catch(() => [])
	const usable = configs.filter(({ enabled, hasSecret }) => enabled && hasSecret)
	return usable.find(({ isDefault }) => isDefault) ?? usable[0]
}

/**
 * The file's type, told by the system or by its name, or `undefined` if it is no picture, film or sound. Types that
 * can't be stored on this computer count too, because a bucket takes them.
 */
export const mediaTypeOf = ({ name, type }: File): string | undefined => {
	const mimeType = resolveMime(name, type)
	return mimeCategory(mimeType) === 'doc' ? undefined : mimeType
}

/**
 * Uploads a file and waits until it is complete. Each file gets a folder of its own, so none overwrites another. If the
 * bucket can't be reached at the start of the upload, this fails within seconds.
 */
export async function uploadToBucket(localPath: string, configId: string, loading: Loading): Promise<UploadedFile> {
	const request = { configId, prefix: `uploads/${newUuid()}/`, paths: [localPath], waits: false }
	const key = await uploadedKey(() => ipcClient.storage.upload.invoke(request), loading)
	const { urls, expiresAt } = await ipcClient.storage.signGetMany.invoke({ configId, keys: [key] })
	const url = urls[key]
	if (!url) throw new Error(translateStored('canvas.uploadFailed'))
	return { url, key, source: { storageKey: key, storageConfigId: configId, urlExpiresAt: expiresAt } }
}

type Ending = Extract<TransferEvent, { kind: 'done' | 'error' | 'cancelled' }>

/**
 * Queues an upload and waits for its end. The ends of all uploads are noted, because one may end before `queue` has
 * returned its id.
 */
async function uploadedKey(
	queue: () => ReturnType<typeof ipcClient.storage.upload.invoke>,
	{ signal, tellProgress }: Loading,
): Promise<string> {
	const endings = new Map<string, Ending>()
	let uploadId: string | undefined
	let notice = () => {}
	const stop = ipcClient.storage.transfers.subscribe((event) => {
		if (event.kind === 'progress' && event.uploadId === uploadId) {
			tellProgress(Math.floor((event.loaded / event.total) * 100), event.outage)
		}
		if (event.kind !== 'done' && event.kind !== 'error' && event.kind !== 'cancelled') return
		endings.set(event.uploadId, event)
		notice()
	})
	const stopUpload = () => {
		if (uploadId) void ipcClient.storage.cancelTransfer.invoke(uploadId).catch(() => {})
		notice()
	}
	signal.addEventListener('abort', stopUpload)
	tellProgress(0)
	try {
		const { uploads, skipped } = await queue()
		uploadId = uploads[0]?.uploadId
		if (!uploadId) throw new Error(skipped[0]?.message ?? translateStored('canvas.uploadFailed'))
		if (signal.aborted) stopUpload()
		while (!endings.has(uploadId)) {
			signal.throwIfAborted()
			await new Promise<void>((resolve) => {
				notice = resolve
			})
		}
		const ending = endings.get(uploadId)!
		if (ending.kind === 'done') return ending.key
		if (ending.kind === 'cancelled') throw new DOMException('The upload was stopped', 'AbortError')
		throw new Error(ending.message || translateStored('canvas.uploadFailed'))
	} finally {
		signal.removeEventListener('abort', stopUpload)
		stop()
	}
}
