/*
 * Runs uploads against a bucket that each test opens, whose stored objects and unfinished uploads
 * can be inspected and whose answers can be replaced through `misbehave`. Some tests go through
 * the queue and follow its events. Others call the adapter directly, to reach what lies below the
 * queue: leftover parts, a full disk. The queue lives in module variables that the tests here
 * share, so a test that queues files has to wait until its batch has ended, or its uploads would
 * show up in the next test's events.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { TransferEvent } from '#shared'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { assetsDir, storageFile, userDataDir } from '../../core/paths'
import { abortLeftUploads } from './abortLeftUploads'
import { uploadLocalAssets } from './localAssets'
import { openUploads } from './openUploads'
import { cancelTransfer, enqueueUploads, transferEvents, uploadsSettled } from './uploads'

// `force` keeps this from failing when the file doesn't exist yet. Only the file goes: the queue's
// state in memory is not reset between tests.
beforeEach(() => rmSync(storageFile, { force: true }))

/**
 * Collects events from the moment of the call. Uploads that are unfinished by then are replayed,
 * but a `batch-done` is not, so call this before the batch can end.
 */
function listen() {
	const events: TransferEvent[] = []
	// The replay comes from an array and is emitted during `subscribe`, so `events` already holds
	// it when this function returns.
	const subscription = transferEvents().subscribe((event) => events.push(event))
	// The subject behind the events outlives the test and would go on feeding this array.
	onTestFinished(() => subscription.unsubscribe())
	const count = (kind: TransferEvent['kind']) => events.filter((event) => event.kind === kind).length
	// Retries until the count is exactly 1. A second batch seen by the same listener would make it
	// 2 and the wait would fail, so use one listener for each batch.
	return { events, count, ended: () => vi.waitFor(() => expect(count('batch-done')).toBe(1), 25_000) }
}

/**
 * The content defaults to the folder's name, so that two files with equal names can be told apart
 * once stored: `one/a.png` holds "one" and `two/a.png` holds "two". The result can be passed to
 * `enqueueUploads` as an item.
 */
function file(folder: string, name: string, content: string | Buffer = folder): { localPath: string } {
	mkdirSync(join(userDataDir, folder), { recursive: true })
	writeFileSync(join(userDataDir, folder, name), content)
	return { localPath: join(userDataDir, folder, name) }
}

test('equal names that are on their way together become two files; what is refused says why', async () => {
	// With a root folder, the bucket holds `app/b/a.png` while answers and events speak of
	// `b/a.png`.
	const { bucket } = await openBucket('cos', { rootPrefix: 'app' })
	const { events, ended } = listen()
	const link = join(userDataDir, 'link.png')
	// The target is relative to the folder of the link. It needn't exist yet, since the check uses
	// `lstat`, which looks at the link itself.
	symlinkSync('one/a.png', link)
	// Takes the first alternative name, so the second upload has to go on to the next number.
	bucket.objects.set('app/b/a-2.png', { bytes: Buffer.from('old'), type: '' })
	const items = [file('one', 'a.png'), file('two', 'a.png'), { localPath: 'a.png' }, { localPath: link }]
	const answer = await enqueueUploads({ prefix: 'b/', items: [...items, { localPath: userDataDir }] })
	// The first file gets `b/a.png`, as no unfinished upload has that key. For the second one
	// `a.png` is taken by the first and `a-2.png` is in the folder already, which leaves
	// `a-3.png`.
	expect(answer.uploads.map(({ key }) => key)).toEqual(['b/a.png', 'b/a-3.png'])
	// The checks run at the same time, but their results are read by index, so the refusals come
	// in the order of the items.
	expect(answer.skipped.map(({ message }) => message)).toEqual([
		'Upload path must be absolute: a.png',
		`Symlinks are not allowed for upload: ${link}`,
		`Not a regular file: ${userDataDir}`,
	])
	await ended()
	// `failed` stays 0 although three items were refused: a batch counts just the files that were
	// queued, here two.
	expect(events.at(-1)).toEqual({ kind: 'batch-done', batchId: answer.batchId, ok: 2, failed: 0 })
	// Sorted, because the two uploads may finish in either order. A hyphen sorts before a dot,
	// which puts `a-2.png` and `a-3.png` ahead of `a.png`.
	const stored = [...bucket.objects].map(([key, { bytes }]) => [key, Buffer.from(bytes).toString()]).sort()
	expect(stored).toEqual([
		['app/b/a-2.png', 'old'],
		['app/b/a-3.png', 'two'],
		['app/b/a.png', 'one'],
	])
})

test('uploads that are given up make room for the next and leave nothing behind', async () => {
	const { bucket } = await openBucket('cos')
	const { events, count } = listen()
	// At this size the files are sent as multipart uploads, which is what `bucket.uploads` counts
	// below.
	const items = ['1', '2', '3', '4', '5', '6'].map((name) =>
		file('films', `${name}.mp4`, Buffer.alloc(9 * 1024 * 1024)),
	)
	// `startsWith` instead of equality, because the path of a part's request goes on with a query.
	const isLast = ({ path }: { path: string }) => path.startsWith('/6.mp4')
	// The delay is longer than the waits of this test, so the first five uploads can't get done
	// before they are cancelled.
	bucket.misbehave = (request) => (request.method === 'PUT' && !isLast(request) ? { afterMs: 60_000 } : undefined)
	const { uploads, batchId } = await enqueueUploads({ prefix: '', items })
	// Three is the queue's limit for uploads of this kind: films 1 to 3 are running and 4 to 6 are
	// queued. Waiting for it makes sure that the cancelled ones have something in the bucket to
	// remove.
	await vi.waitFor(() => expect(bucket.uploads.size).toBe(3), 10_000)
	// A page that starts listening now gets all uploads.
	expect(listen().events.flatMap((event) => (event.kind === 'queued' ? event.name : []))).toEqual(
		items.map(({ localPath }) => basename(localPath)),
	)
	// The calls follow each other without a pause, so no queued film can move up in between. Films
	// 1 to 3 are aborted and keep their slots until their requests have ended; 4 and 5 are dropped
	// from the queue at once.
	expect(uploads.slice(0, 5).map(({ uploadId }) => cancelTransfer(uploadId).cancelled)).toEqual([1, 1, 1, 1, 1])
	// An aborted upload counts as running until `putFile` has returned or thrown. The last event,
	// `batch-done`, is sent after the last upload has left `running`, and that is what lets this
	// resolve.
	await uploadsSettled()
	expect(count('batch-done')).toBe(1)
	// The five come from two places: `cancelTransfer` reports the two queued films, and `upload`
	// reports the three running ones when their abort surfaces as an error.
	expect([count('cancelled'), count('done')]).toEqual([5, 1])
	// A cancelled upload counts as failed in its batch.
	expect(events.at(-1)).toEqual({ kind: 'batch-done', batchId, ok: 1, failed: 5 })
	expect([[...bucket.objects.keys()], bucket.uploads.size]).toEqual([['6.mp4'], 0])
})

test('parts that an upload had to leave in the bucket are removed by a later start', async () => {
	const { bucket, adapter } = await openBucket('tos')
	// The request that opens a multipart upload has no `uploadId` yet and gets through. Those that
	// refer to the open upload are refused, including the one that would abort it, so it stays in
	// the bucket.
	bucket.misbehave = ({ path }) => (path.includes('uploadId') ? { status: 403 } : undefined)
	const { localPath } = file('films', 'left.mp4', Buffer.alloc(21 * 1024 * 1024))
	await expect(adapter.putFile(localPath, 'left.mp4')).rejects.toThrow('403')
	// Still refused, so this must neither throw nor forget the upload. Otherwise the second
	// attempt below would have nothing to go by.
	await abortLeftUploads()
	expect(bucket.uploads.size).toBe(1)
	bucket.misbehave = () => undefined
	await abortLeftUploads()
	// Both sides have to be empty: the bucket's unfinished uploads and the app's own list of them.
	expect([bucket.uploads.size, await openUploads()]).toEqual([0, []])
})

test('a film that is sent while the keychain is still locked is no upload of an earlier run', async () => {
	const { bucket, adapter } = await openBucket('tos')
	// A placeholder for the type checker. The promise's executor runs synchronously, so `unlock`
	// is the real resolver before the next statement.
	let unlock = () => {}
	// Started before the film is sent, but held up by the promise. The tidying thus goes on while
	// the film's upload is open.
	const tidying = abortLeftUploads(new Promise((resolve) => (unlock = resolve)))
	// Unlocks as soon as a part is being sent. `void` turns the result into `undefined`, so the
	// request itself is answered normally. Further parts call `unlock` again, which has no effect
	// on a resolved promise.
	bucket.misbehave = ({ path }) => (path.includes('partNumber') ? void unlock() : undefined)
	const { localPath } = file('films', 'new.mp4', Buffer.alloc(41 * 1024 * 1024))
	expect(await adapter.putFile(localPath, 'new.mp4')).toMatchObject({ key: 'new.mp4' })
	// Makes an error in the tidying fail this test, and keeps it from running on into the next
	// one.
	await tidying
})

test('who moves a film to a bucket because the disk is full gets it there', async () => {
	const { adapter } = await openBucket('tos')
	// Has to be written before the limit is set, which applies to this process and would stop this
	// write too.
	const { localPath } = file('films', 'new.mp4', Buffer.alloc(21 * 1024 * 1024))
	// Simulates the full disk by limiting how large a file this process may write. The colon at
	// the end sets the soft limit alone; lowering the hard one as well could not be undone without
	// privileges.
	const allow = (bytes: string) => execFileSync('prlimit', ['--pid', `${process.pid}`, `--fsize=${bytes}:`])
	// Registered before the limit is lowered, so that it is lifted even if the upload fails. Later
	// tests write files in this same process.
	onTestFinished(() => void allow('unlimited'))
	vi.spyOn(console, 'error').mockImplementation(() => {})
	allow('0')
	expect(await adapter.putFile(localPath, 'new.mp4')).toMatchObject({ key: 'new.mp4' })
})

test('assets of this computer replace no other file of the folder, but themselves', async () => {
	const { bucket } = await openBucket('oss')
	// Files that other tests left among the assets would be uploaded too when `names` is
	// undefined.
	rmSync(assetsDir, { recursive: true, force: true })
	file('assets', 'a.png', 'mine')
	// Must not appear in the uploads, even when all assets are asked for.
	file('assets', '.hidden', '')
	// Another file with the same name but different content. It has to survive, which forces the
	// asset to take a new name.
	bucket.objects.set('b/a.png', { bytes: new Uint8Array(), type: '' })
	// The first round uploads all assets, the second only named ones. There, `/elsewhere/a.png`
	// stands for the asset `a.png` by its last part, and `gone.png` is passed over because no such
	// asset exists.
	for (const names of [undefined, ['/elsewhere/a.png', 'gone.png']]) {
		// A new listener for each round, since `ended` expects to see a single `batch-done`.
		const { ended } = listen()
		// `toMatchObject` also compares the length of the array, so this is exactly one upload.
		// The name is the same in both rounds: the second one recognises its own earlier copy and
		// doesn't pick yet another name.
		expect((await uploadLocalAssets({ prefix: 'b/', names })).uploads).toMatchObject([{ name: 'a-74aa1d.png' }])
		await ended()
	}
	// The other file and a single copy of the asset, although the asset was sent twice.
	expect(bucket.objects.size).toBe(2)
	// Nothing is left to upload, which gives an empty answer and not an error. There is no batch
	// to wait for here.
	expect(await uploadLocalAssets({ prefix: '', names: ['gone.png'] })).toEqual({
		batchId: '',
		uploads: [],
		skipped: [],
	})
})
