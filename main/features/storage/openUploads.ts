import { changeJsonList, readJsonList } from '../../core/jsonList'
import { openUploadsFile } from '../../core/paths'
import type { BucketService } from './services/bucketService'

/**
 * An upload whose parts may still be in the bucket. The user pays for them, though the bucket doesn't list them as
 * files.
 */
export interface OpenUpload {
	configId: string
	key: string
	uploadId: string
	begunAt: number
}

/**
 * Errors are only logged, because an upload also has to work when the disk is full. The user may be uploading to make
 * room.
 */
const changeOpenUploads = (change: (uploads: OpenUpload[]) => OpenUpload[]): Promise<void> =>
	changeJsonList(openUploadsFile, (stored, write) => write(change(stored as OpenUpload[]))).catch((error) => {
		console.error(`[storage] ${openUploadsFile} could not be written:`, error)
	})

export const openUploads = async (): Promise<OpenUpload[]> => (await readJsonList(openUploadsFile)) as OpenUpload[]

export const forgetUpload = (ended: string) =>
	changeOpenUploads((uploads) => uploads.filter(({ uploadId }) => uploadId !== ended))

/**
 * Notes each upload in parts until it is completed or its parts are deleted, so that a later start of the app can
 * delete what is left.
 */
export const notingOpenUploads = (service: BucketService, configId: string): BucketService => ({
	...service,
	async beginParts(key, contentType) {
		const uploadId = await service.beginParts(key, contentType)
		await changeOpenUploads((uploads) => [...uploads, { configId, key, uploadId, begunAt: Date.now() }])
		return uploadId
	},
	async completeParts(key, uploadId, ...rest) {
		const etag = await service.completeParts(key, uploadId, ...rest)
		await forgetUpload(uploadId)
		return etag
	},
	async abortParts(key, uploadId) {
		await service.abortParts(key, uploadId)
		await forgetUpload(uploadId)
	},
})
