// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { type CanvasNode, errorText, reasonText, type StorageConfigView, type TransferEvent } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { modelFiles } from '../model3d/modelFiles'
import { mediaFiles, storeFile } from './mediaFiles'
import type { Loading } from './nodeUploads'

/**
 * These tests run the real storing code against a stubbed main process and check where a file ends
 * up: in the bucket, on this computer or nowhere. `choose` starts an upload and returns its
 * outcome together with the means to stop it or to send it transfer events. What the code reports
 * on the way gathers in `cancelled` and `progress`.
 */
const bucket = { id: 'b', enabled: true, hasSecret: true } as StorageConfigView
const kept = {
	assetUrl: 'vellora-asset://asset/a',
	fileId: 'a',
	path: '/assets/a',
	mimeType: 'image/png',
	sizeBytes: 1,
}
/**
 * The same ids as in the stubbed answer to `storage.upload`, so that events spread from this
 * belong to the running upload.
 */
const upload = { uploadId: 'u', batchId: 'x' }
const cancelled: string[] = []
const progress: (number | undefined)[] = []

/** Starts an upload. `tell` sends events of the bucket to it. */
async function choose<Stored>(name: string, store: (file: File, loading: Loading) => Promise<Stored>) {
	const main = answerPages({
		assets: { acceptedMimeTypes: () => ['image/png'], ingestPath: () => kept },
		storage: {
			listConfigs: () => [bucket],
			upload: () => ({ batchId: 'x', uploads: [{ uploadId: 'u', name, key: name }], skipped: [] }),
			signGetMany: ({ keys: [key = ''] }) => ({ urls: { [key]: `https://b.example.com/${key}` }, expiresAt: 9 }),
			// `push` returns the new length, so the answer is a count while the id is recorded.
			cancelTransfer: (id) => ({ cancelled: cancelled.push(id) }),
		},
	})
	// `storeFile` looks for a bucket only if the file has a path.
	globalThis.pageBridge!.fileUtils.getPathForFile = async () => `/files/${name}`
	const stopping = new AbortController()
	const loading = { signal: stopping.signal, tellProgress: (percent?: number) => void progress.push(percent) }
	// A rejection becomes an ordinary value, so a test can await `stored` for either outcome, and
	// a failure before that isn't an unhandled rejection.
	const stored = store(new File([''], name), loading).catch((error) => error)
	await vi.waitFor(() => expect(main.asked).toContain('storage.upload'))
	// One turn of the event loop lets the code that awaits the answer go on before a test sends
	// its first event.
	await new Promise((resolve) => setTimeout(resolve))
	const tell = (event: TransferEvent) => main.publish('storage.transfers', event)
	return { stored, stopping, tell }
}

const choosePicture = (name: string) => choose(name, (file, loading) => storeFile(file, 'image', loading))

beforeEach(() => {
	localStorage.setItem('vellora:locale', 'en-US')
	// The arrays are constants that the stubs hold on to, so they are emptied in place.
	cancelled.length = progress.length = 0
	useWorkspace.setState({ toast: undefined })
})

test('a file that its bucket does not take is kept on this computer, and people hear why', async () => {
	const { stored, tell } = await choosePicture('a.png')
	tell({ kind: 'progress', ...upload, loaded: 1, total: 3 })
	tell({ kind: 'error', ...upload, message: 'HTTP 403: AccessDenied' })
	expect(await stored).toMatchObject({ url: kept.assetUrl, fileId: 'a' })
	// 1 of 3 is shown as 33. The last `undefined` comes from `storeFile`, which clears the
	// percentage before it falls back to this computer.
	expect(progress).toEqual([0, 33, undefined])
	expect(useWorkspace.getState().toast?.message).toBe(
		'The bucket can\'t be used, so "a.png" is kept on this computer (HTTP 403: AccessDenied)',
	)
})

// The stub accepts only `image/png` locally, so a GIF has nowhere to go after the bucket fails,
// and the bucket's failure is thrown instead of shown as a toast.
test('of a file that only buckets take it is said that the bucket has failed', async () => {
	const { stored, tell } = await choosePicture('a.gif')
	tell({ kind: 'error', ...upload, message: 'HTTP 403' })
	expect((await stored).message).toBe('"a.gif" can only be kept in a bucket, and the upload failed: HTTP 403')
})

// For a file in a bucket, the app only has the name to find out why it can't be shown.
test.each(['a.jpg', 'a.png'])('a HEIC photo that was renamed to %s goes into no bucket', async (name) => {
	// `choose` can't be used here, because it waits for an upload to be asked for, and this photo
	// is refused before that.
	answerPages({ storage: { listConfigs: () => [bucket] } })
	globalThis.pageBridge!.fileUtils.getPathForFile = async () => `/files/${name}`
	const loading = { signal: new AbortController().signal, tellProgress() {} }
	// The name passes as a picture, so only the content can give the photo away.
	const photo = new File(['\0\0\0\x24ftypmif1'], name)
	await expect(storeFile(photo, 'image', loading)).rejects.toThrow(`"${name}" can't be used`)
})

test('a film that is still being exported is not kept on this computer either', async () => {
	const { stored, tell } = await choosePicture('a.png')
	// `storeFile` finds the reason again in this text and throws the error on, where another
	// failure would lead to a local copy.
	const message = reasonText('uploadFileChanged')
	tell({ kind: 'error', ...upload, message })
	expect(await stored).toMatchObject({ message })
})

test('a file that is stopped on its way goes nowhere, wherever that was done', async () => {
	const here = await choosePicture('a.png')
	here.stopping.abort()
	// Stopping here must also cancel the transfer in the main process, hence the recorded `u`.
	expect([(await here.stored).name, cancelled]).toEqual(['AbortError', ['u']])
	const elsewhere = await choosePicture('a.png')
	elsewhere.tell({ kind: 'cancelled', ...upload })
	expect((await elsewhere.stored).name).toBe('AbortError')
})

// A new model doesn't get the rotation of the model that it replaces.
test.each([
	['shapes', { buffers: [{ uri: 'card.bin' }] }, false],
	['pictures', { buffers: [{ uri: 'data:,' }], images: [{ uri: 'card.png' }] }, false],
	['nothing', { buffers: [{ uri: 'data:,' }], images: [{ uri: 'data:,' }, { bufferView: 0 }] }, true],
])('whether a model that keeps %s in other files can be used: %j %s', async (_, gltf, isTaken) => {
	answerPages({ assets: { acceptedMimeTypes: () => ['model/gltf+json'], ingestPath: () => kept } })
	globalThis.pageBridge!.fileUtils.getPathForFile = async () => '/files/card.gltf'
	const loading = { signal: new AbortController().signal, tellProgress() {} }
	const model = new File([JSON.stringify(gltf)], 'card.gltf', { type: 'model/gltf+json' })
	// `errorText` is the second argument of `then`, so it turns only a failed `load` into text. An
	// error thrown by `fill` still fails the test.
	const outcome = modelFiles
		.load(model, loading)
		.then((fill) => fill({ data: { transform: { scale: { x: 9 } } } } as unknown as CanvasNode).data, errorText)
	const taken = { modelUrl: kept.assetUrl, assetUrls: [kept.assetUrl], fileIds: ['a'], format: 'glb' }
	const shown = { modelName: 'card.gltf', modelSize: '0.00 MB', status: 'completed' }
	// `toEqual` compares the whole data, so a `transform` left over from the old model would fail
	// the test.
	expect(await outcome).toEqual(isTaken ? { ...taken, ...shown } : expect.stringContaining('Save the model as GLB'))
})

test.each([
	[4, 4],
	[null, 9],
])('a picture beside one whose address ends at %s: the next end is at %s', async (urlExpiresAt, next) => {
	const { stored, tell } = await choose('a.png', mediaFiles('image', 'many').load)
	tell({ kind: 'done', ...upload, key: 'a.png', size: 1, etag: '' })
	const fill = await stored
	// The new picture's address ends at 9, as `signGetMany` answers. The node keeps one end for
	// all its pictures, so the earlier one counts: 4 and 9 give 4, while `null` and 9 give 9.
	const older = { imageUrl: 'https://b.example.com/old.png', urlExpiresAt }
	expect(fill({ data: older } as unknown as CanvasNode).data).toMatchObject({ urlExpiresAt: next })
})
