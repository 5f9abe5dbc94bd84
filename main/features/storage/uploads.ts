import { lstat } from 'node:fs/promises'
import { basename, isAbsolute } from 'node:path'
import { concat, defer, filter, firstValueFrom, from, type Observable, Subject, startWith } from 'rxjs'
import {
	confineToRoot,
	errorText,
	Failure,
	isSafeKey,
	joinKey,
	mimeForName,
	newUuid,
	type QueuedUploads,
	reason,
	type TransferEvent,
	uniqueName,
	withDetail,
} from '#shared'
import { openStorage } from './store'
import { takenNamesIn } from './takenNamesIn'

const UPLOAD_CONCURRENCY = 3
const UPLOAD_PROGRESS_INTERVAL_MS = 200
const UPLOAD_MAX_BYTES = 5 * 1024 ** 3

interface UploadItem {
	uploadId: string
	batchId: string
	configId: string
	localPath: string
	/** The key without the root folder. */
	key: string
	name: string
	total: number
	waits: boolean
	mustBeNew: boolean
	/** How many bytes have been sent. */
	loaded?: number
	/** Why the upload is interrupted. */
	outage?: string
}

const waiting: UploadItem[] = []
const running = new Map<UploadItem, AbortController>()
/** How the uploads of each unfinished batch have ended, and how many remain. */
const batches = new Map<string, { ok: number; failed: number; remaining: number }>()
const events = new Subject<TransferEvent>()

export const isUploading = (): boolean => running.size + waiting.length > 0

/** Resolves once no upload is running or queued. */
export async function uploadsSettled(): Promise<void> {
	await firstValueFrom(
		events.pipe(
			startWith(undefined),
			filter(() => !isUploading()),
		),
	)
}

/** The files that are being uploaded or are queued. */
export const pathsOfUploads = (): string[] => [...running.keys(), ...waiting].map(({ localPath }) => localPath)

/** Emits the running and queued uploads first, then each new event. */
export const transferEvents = (): Observable<TransferEvent> =>
	concat(
		defer(() => from(soFar())),
		events,
	)

const soFar = (): TransferEvent[] =>
	[...running.keys(), ...waiting].flatMap((item) => {
		const { uploadId, batchId, name, key, total } = item
		const queued = { kind: 'queued' as const, uploadId, batchId, name, key, total }
		return running.has(item) ? [queued, progressOf(item)] : queued
	})

const progressOf = ({ uploadId, batchId, loaded = 0, total, outage }: UploadItem): TransferEvent => ({
	kind: 'progress',
	uploadId,
	batchId,
	loaded,
	total,
	outage,
})

interface UploadRequest {
	configId?: string
	prefix: string
	/** With `mustBeNew`, a file doesn't replace another one in the folder. */
	items: { localPath: string; name?: string; mustBeNew?: boolean }[]
	/**
	 * `false` if the caller can store the files elsewhere. Their uploads then fail soon if the bucket can't be reached at
	 * the start.
	 */
	waits?: boolean
}

/**
 * Queues files for a folder of the bucket. Files that can't be uploaded are returned in `skipped`. Later failures come
 * as events.
 */
export async function enqueueUploads({ configId, prefix, items, waits = true }: UploadRequest): Promise<QueuedUploads> {
	const { ctx } = await openStorage(configId)
	const batchId = newUuid()
	const nameOf = ({ localPath, name = localPath }: (typeof items)[number]) => basename(name)
	const checks = items.map((item) => checkUpload(item.localPath, joinKey(prefix, nameOf(item))))
	const sizes = await Promise.allSettled(checks)
	const keys = [...keysUnderWay(ctx.configId), ...items.map((item) => joinKey(prefix, nameOf(item)))]
	// The names in the folder are only needed if one of the files has to be renamed.
	const inFolder = new Set(keys).size < keys.length ? await takenNamesIn(ctx.configId, prefix) : new Set<string>()
	const queued: UploadItem[] = []
	const skipped: QueuedUploads['skipped'] = []
	const taken = keysUnderWay(ctx.configId)
	// No `await` in this loop, because an upload that ends meanwhile would start one of these before their batch is in
	// `batches`.
	for (const [index, item] of items.entries()) {
		const { localPath } = item
		const size = sizes[index]!
		if (size.status === 'rejected') skipped.push({ path: localPath, message: errorText(size.reason) })
		else {
			const place = freePlace({ taken, inFolder, prefix, name: nameOf(item) })
			const mustBeNew = item.mustBeNew || place.name !== nameOf(item)
			const ids = { uploadId: newUuid(), batchId, configId: ctx.configId }
			const upload = { ...ids, localPath, total: size.value, waits, mustBeNew, ...place }
			waiting.push(upload)
			queued.push(upload)
			events.next({ kind: 'queued', uploadId: upload.uploadId, batchId, total: upload.total, ...place })
		}
	}
	if (queued.length > 0) batches.set(batchId, { ok: 0, failed: 0, remaining: queued.length })
	else events.next({ kind: 'batch-done', batchId, ok: 0, failed: skipped.length })
	startUploads()
	return { batchId, uploads: queued.map(({ uploadId, name, key }) => ({ uploadId, name, key })), skipped }
}

/** The file's size, if it can be uploaded. */
async function checkUpload(path: string, key: string): Promise<number> {
	if (!isAbsolute(path)) throw new Failure(withDetail(reason('uploadPathRelative'), path))
	const file = await lstat(path)
	if (file.isSymbolicLink()) throw new Failure(withDetail(reason('uploadIsLink'), path))
	if (!file.isFile()) throw new Failure(withDetail(reason('uploadNoFile'), path))
	if (file.size > UPLOAD_MAX_BYTES) throw new Failure(withDetail(reason('uploadTooLarge'), basename(path)))
	if (!isSafeKey(key)) throw new Failure(withDetail(reason('badObjectKey'), key))
	return file.size
}

const keysUnderWay = (configId: string): Set<string> =>
	new Set([...waiting, ...running.keys()].filter((item) => item.configId === configId).map(({ key }) => key))

interface WantedPlace {
	/** The keys of the unfinished uploads with the same configuration. */
	taken: Set<string>
	/** The names of the files that are already in the folder. */
	inFolder: Set<string>
	prefix: string
	name: string
}

/**
 * Changes the name if an unfinished upload has its key. A changed name is also new in the folder. An unchanged one may
 * be that of an older file there.
 */
function freePlace({ taken, inFolder, prefix, name }: WantedPlace): { name: string; key: string } {
	const isFree = (free: string) => !taken.has(joinKey(prefix, free)) && (free === name || !inFolder.has(free))
	let free = name
	for (let count = 2; !isFree(free); count++) free = uniqueName(name, new Set([name]), count)
	const key = joinKey(prefix, free)
	taken.add(key)
	return { name: free, key }
}

/** Uploads with `waits` and those without have separate limits, because the former may be stuck in an outage. */
const hasRoomFor = ({ waits }: UploadItem): boolean =>
	[...running.keys()].filter((item) => item.waits === waits).length < UPLOAD_CONCURRENCY

function startUploads(): void {
	for (let item = waiting.find(hasRoomFor); item; item = waiting.find(hasRoomFor)) {
		waiting.splice(waiting.indexOf(item), 1)
		const ending = new AbortController()
		running.set(item, ending)
		void upload(item, ending.signal).then((isUploaded) => {
			running.delete(item)
			settle(item.batchId, isUploaded)
			startUploads()
		})
	}
}

async function upload(item: UploadItem, signal: AbortSignal): Promise<boolean> {
	const { uploadId, batchId, waits, mustBeNew } = item
	let isDue = false
	const tellSoon = () => {
		if (isDue) return
		isDue = true
		setTimeout(() => {
			isDue = false
			if (running.has(item)) events.next(progressOf(item))
		}, UPLOAD_PROGRESS_INTERVAL_MS)
	}
	try {
		const { adapter, ctx } = await openStorage(item.configId)
		const { size, etag } = await adapter.putFile(item.localPath, confineToRoot(ctx.rootPrefix, item.key), {
			contentType: mimeForName(item.name),
			signal,
			onProgress({ loaded }) {
				item.loaded = loaded
				item.outage = undefined
				tellSoon()
			},
			onOutage(failure) {
				item.outage = errorText(failure)
				tellSoon()
			},
			waits,
			mustBeNew,
		})
		events.next({ kind: 'done', uploadId, batchId, key: item.key, size, etag })
		return true
	} catch (error) {
		if (signal.aborted) events.next({ kind: 'cancelled', uploadId, batchId })
		else events.next({ kind: 'error', uploadId, batchId, message: errorText(error) })
		return false
	}
}

function settle(batchId: string, isUploaded: boolean): void {
	const batch = batches.get(batchId)
	if (!batch) return
	batch[isUploaded ? 'ok' : 'failed']++
	batch.remaining--
	if (batch.remaining > 0) return
	batches.delete(batchId)
	events.next({ kind: 'batch-done', batchId, ok: batch.ok, failed: batch.failed })
}

/** Cancels the upload with this id, or the queued uploads of the batch with this id. */
export function cancelTransfer(id: string): { cancelled: number } {
	const dropped = waiting.filter((item) => item.uploadId === id || item.batchId === id)
	for (const item of dropped) {
		waiting.splice(waiting.indexOf(item), 1)
		events.next({ kind: 'cancelled', uploadId: item.uploadId, batchId: item.batchId })
		settle(item.batchId, false)
	}
	const ended = [...running].filter(([{ uploadId }]) => uploadId === id)
	for (const [, ending] of ended) ending.abort()
	return { cancelled: dropped.length + ended.length }
}
