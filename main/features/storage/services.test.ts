/*
 * Runs the app's storage adapters against buckets that `openBucket` provides, mostly once for each
 * storage kind. A test acts through `adapter`, the app's side, and then looks into `bucket`, the
 * service's side, for stored objects, open uploads and requests. `bucket.misbehave` and the fields
 * of `bucket.service` make the service refuse, hang up, stall or run on another clock. Several
 * tests write the same file names in `userDataDir`, so they must run one after the other.
 */
import { randomBytes } from 'node:crypto'
import dns from 'node:dns'
import { appendFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { STORAGE_KINDS } from '#shared'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { userDataDir } from '../../core/paths'
import { openStorage, upsertStorageConfig } from './store'

const MIB = 1024 * 1024
/** A size that each service gets in three parts. */
const LARGE = 21 * MIB

// The fake timers and the replaced `dns.lookup` would otherwise stay in place for the tests that
// follow.
afterEach(() => {
	vi.useRealTimers()
	vi.restoreAllMocks()
})

test.each(STORAGE_KINDS)(
	'%s: files of any size and name go into the bucket, are found, read and deleted',
	async (kind) => {
		const { bucket, adapter } = await openBucket(kind)
		const file = join(userDataDir, 'film.mp4')
		const sizes = { 'a/empty.txt': 0, "a/猫 & 'co' (1)+%.png": 5, 'a/b/film.mp4': LARGE }
		for (const [key, size] of Object.entries(sizes)) {
			const bytes = randomBytes(size)
			writeFileSync(file, bytes)
			// Starts with 0, because an empty file has no body to read and so never reports
			// progress. The last entry is then still its size, 0.
			const sent = [0]
			const onProgress = ({ loaded }: { loaded: number }) => sent.push(loaded)
			const put = await adapter.putFile(file, key, { contentType: 'video/mp4', onProgress })
			expect(put).toMatchObject({ key, size })
			expect(sent.at(-1)).toBe(size)
			expect(bytes.equals(bucket.objects.get(key)!.bytes)).toBe(true)
			const response = await fetch(await adapter.signGetUrl(key, { attachmentName: '我的.mp4' }))
			expect(bytes.equals(new Uint8Array(await response.arrayBuffer()))).toBe(true)
			expect(await adapter.headObject(key)).toMatchObject({ contentLength: size, contentType: 'video/mp4' })
		}
		expect(bucket.uploads.size).toBe(0)

		await adapter.createFolder('a/c/')
		// Folders and files share the limit. In the order of the keys, the first page has the
		// folders `b` and `c` and the file `empty.txt`, which leaves one file for the second page.
		const first = await adapter.listObjects({ prefix: 'a/', limit: 3 })
		const second = await adapter.listObjects({ prefix: 'a/', limit: 3, cursor: first.nextCursor })
		const files = [...first.files, ...second.files].map(({ name, size }) => [name, size])
		expect(files).toEqual([
			['empty.txt', 0],
			["猫 & 'co' (1)+%.png", 5],
		])
		expect(first.folders).toEqual(['b', 'c'].map((name) => ({ name, prefix: `a/${name}/` })))
		expect(second.nextCursor).toBeNull()
		expect((await adapter.listObjects({ prefix: '', recursive: true })).files).toHaveLength(4)

		expect(await adapter.deleteObjects([...bucket.objects.keys()])).toMatchObject({ failed: [] })
		expect(bucket.objects.size).toBe(0)
	},
)

test.each(STORAGE_KINDS)('%s: an upload that fails or is given up leaves no parts in the bucket', async (kind) => {
	const { bucket, adapter } = await openBucket(kind)
	const film = join(userDataDir, 'film.mp4')
	writeFileSync(film, Buffer.alloc(LARGE))

	const given = new AbortController()
	// The sum of all parts under way passes 4 MiB before one of them is complete, as even the last
	// has 5 MiB. So the upload is already open and has to be removed.
	const onProgress = ({ loaded }: { loaded: number }) => loaded > 4 * MIB && given.abort()
	await expect(adapter.putFile(film, 'film.mp4', { signal: given.signal, onProgress })).rejects.toThrow('aborted')
	expect([bucket.uploads.size, bucket.objects.size]).toEqual([0, 0])

	const isSecondPart = (request: { path: string }) => request.path.includes('partNumber=2')
	bucket.misbehave = (request) => (isSecondPart(request) ? bucket.refuse(403, 'AccessDenied') : undefined)
	await expect(adapter.putFile(film, 'film.mp4')).rejects.toThrow('has no right to do that in the bucket')
	expect([bucket.uploads.size, bucket.objects.size]).toEqual([0, 0])

	// The film is still being exported.
	for (const size of [5 * MIB, LARGE]) {
		writeFileSync(film, Buffer.alloc(size))
		// A piece is read only up to the size found at the start, so the added bytes are never
		// sent. Just the second look at the file, before the last bytes of a piece, can notice
		// them. The first `more` is added early enough for that.
		const onProgress = ({ loaded }: { loaded: number }) => loaded < size / 2 && appendFileSync(film, 'more')
		await expect(adapter.putFile(film, 'film.mp4', { onProgress })).rejects.toThrow('The file was changed')
		expect([bucket.uploads.size, bucket.objects.size]).toEqual([0, 0])
	}
	writeFileSync(film, Buffer.alloc(LARGE))

	// The upload continues after the line has broken once.
	let breaks = 1
	// `breaks--` is only reached for the second part: its first try finds 1 and is cut off, the
	// repeated one finds 0 and goes through.
	bucket.misbehave = (request) => (isSecondPart(request) && breaks-- > 0 ? { hangUp: true } : undefined)
	await adapter.putFile(film, 'film.mp4')
	expect(bucket.objects.get('film.mp4')!.bytes).toHaveLength(LARGE)
})

test.each(STORAGE_KINDS)('%s: a bucket that takes the question and never answers is given up', async (kind) => {
	const { bucket, adapter } = await openBucket(kind)
	bucket.misbehave = () => ({ afterMs: 60_000 })
	vi.useFakeTimers({ toFake: ['setTimeout'] })
	const answer = adapter.ping()
	// The clock may only move once the question has arrived, when the time limit is already
	// running. The answer, due after 60 seconds, isn't reached by moving 15.
	await vi.waitFor(() => expect(bucket.requests).toHaveLength(1))
	vi.advanceTimersByTime(15_000)
	expect(await answer).toMatchObject({ ok: false, error: 'The storage service did not answer within 15 seconds' })
})

test.each(STORAGE_KINDS)('%s: a secret that the service refuses is told as such', async (kind) => {
	const { adapter } = await openBucket(kind, { secretAccessKey: 'a-false-secret' })
	// The listing goes through the service's package, the upload through a signed address. Both
	// must end in the same reason.
	const refusal = { reason: { name: 'storageKeyRefused', said: 'SignatureDoesNotMatch' } }
	await expect(adapter.listObjects({ prefix: '' })).rejects.toMatchObject(refusal)
	const file = join(userDataDir, 'cat.png')
	writeFileSync(file, 'a cat')
	await expect(adapter.putFile(file, 'cat.png')).rejects.toMatchObject(refusal)
})

test.each(STORAGE_KINDS)('%s: a clock that is wrong is told as such, by the test as by an upload', async (kind) => {
	const { bucket, adapter } = await openBucket(kind)
	const file = join(userDataDir, 'cat.png')
	writeFileSync(file, 'a cat')
	// An upload's address is signed for one hour. For a service 2 hours ahead it has already
	// expired, and for one 2 hours behind it isn't valid yet.
	for (const hours of [-2, 2]) {
		bucket.service.clockAheadMs = hours * 3_600_000
		expect(await adapter.ping()).toMatchObject({ ok: false, error: expect.stringMatching("This computer's clock") })
		await expect(adapter.putFile(file, 'cat.png')).rejects.toMatchObject({ reason: { name: 'clockWrong' } })
	}
})

/** Makes all host names lead to this computer. */
function bindNames(): void {
	// `dns.lookup` answers with a list if `all` is set, otherwise with address and family as
	// separate arguments. Callers may use either form.
	const lookup = (_host: string, options: { all?: boolean }, found: (...answer: unknown[]) => void) =>
		options.all ? found(null, [{ address: '127.0.0.1', family: 4 }]) : found(null, '127.0.0.1', 4)
	vi.spyOn(dns, 'lookup').mockImplementation(lookup as unknown as typeof dns.lookup)
}

test.each(['oss', 'tos'] as const)('%s: a bucket is reached at its own domain', async (kind) => {
	const { bucket, id } = await openBucket(kind)
	bindNames()
	bucket.service.ownDomain = `${kind}-films.example.com`
	const openAt = async (host: string, region?: string) => {
		await upsertStorageConfig({ id, kind, region, endpoint: bucket.config.endpoint.replace('localhost', host) })
		return (await openStorage(id)).adapter
	}
	const file = join(userDataDir, 'cat.png')
	writeFileSync(file, 'a cat')
	const own = await openAt(bucket.service.ownDomain)
	expect(await own.ping()).toMatchObject({ ok: true })
	await own.putFile(file, 'cat.png')
	expect(await (await fetch(await own.signGetUrl('cat.png'))).text()).toBe('a cat')
	await expect(openAt(bucket.service.ownDomain, '')).rejects.toThrow('no region is given')

	if (kind !== 'oss') return
	// This host also leads to the test's bucket, because `bindNames` answers for every name.
	const refused = await openAt('oss-cn-beijing.aliyuncs.com')
	expect(await refused.ping()).toMatchObject({ ok: false, error: expect.stringMatching('a domain of your own') })
	const refusal = { reason: { name: 'publicEndpointRefused', said: 'PublicEndpointForbidden' } }
	await expect(refused.putFile(file, 'cat.png')).rejects.toMatchObject(refusal)
})
