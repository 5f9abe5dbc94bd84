/*
 * Puts uploads through broken connections, lost answers, a busy bucket and a silent one, and
 * checks that they arrive or are given up in time. The fake bucket decides about each request in
 * `misbehave`, and its log of requests shows what was sent twice. The first two tests run all
 * kinds of storage side by side in real time, hence their long time limits.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { STORAGE_KINDS } from '#shared'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { userDataDir } from '../../core/paths'
import { openUploads } from './openUploads'

const MIB = 1024 * 1024
const PARTS = 5
const film = join(userDataDir, 'film.mp4')

// Also runs when a test fails halfway, so that fake timers don't leak into the next one.
afterEach(() => void vi.useRealTimers())

test('a film arrives though the network is gone for a while; what had arrived is not sent again', async () => {
	// Four full parts of 8 MiB and a fifth of only 5 bytes.
	writeFileSync(film, Buffer.alloc((PARTS - 1) * 8 * MIB + 5, 'a film'))
	await Promise.all(
		STORAGE_KINDS.map(async (kind) => {
			const { bucket, adapter } = await openBucket(kind)
			const goneFor = (ms: number) => {
				// `cutLine` cuts the connection at once and returns the function that mends it,
				// which the timer calls later.
				setTimeout(bucket.cutLine(), ms)
				return { hangUp: true }
			}
			const outages = [
				// The line breaks when the upload is started, or while its last part is being sent.
				({ method, path }: { method: string; path: string }) => method === 'POST' && path.includes('uploads'),
				({ path }: { path: string }) => path.includes(`partNumber=${PARTS}`),
			]
			bucket.misbehave = (request) => {
				if (!outages[0]?.(request)) return undefined
				// Each outage is taken from the list when it strikes, so it happens once. The
				// first leaves one in the list and lasts 1000 ms, the second empties it and lasts
				// 4000 ms.
				return goneFor(outages.shift() && outages.length === 0 ? 4000 : 1000)
			}
			let lost = 0
			// The film is put together, but the first answer saying so is lost.
			bucket.losesAnswer = ({ method, path }) => method === 'POST' && path.includes('uploadId') && lost++ === 0
			await adapter.putFile(film, 'film.mp4', { contentType: 'video/mp4' })

			expect(bucket.objects.get('film.mp4')!.bytes).toHaveLength((PARTS - 1) * 8 * MIB + 5)
			const sent = bucket.requests.flatMap(({ path }) => /partNumber=(\d+)/.exec(path)?.[1] ?? [])
			// At most three parts are sent at the same time.
			expect(sent.length, kind).toBeLessThanOrEqual(PARTS + 3)
			expect(bucket.uploads.size, kind).toBe(0)
		}),
	)
	expect(await openUploads()).toEqual([])
}, 60_000)

test('a film arrives though its bucket is busy for a while', async () => {
	writeFileSync(film, Buffer.alloc(21 * MIB))
	await Promise.all(
		STORAGE_KINDS.map(async (kind) => {
			const { bucket, adapter } = await openBucket(kind)
			/** For how long the bucket refuses to take the last part, and to put the parts together. */
			const busyForMs = new Map([
				['partNumber=3', 4000],
				['uploadId', 1000],
			])
			const until = new Map<string, number>()
			bucket.misbehave = ({ method, path }) => {
				// Requests for parts carry an `uploadId` too, so the method has to decide which of
				// the two periods applies.
				const request = method === 'POST' ? 'uploadId' : 'partNumber=3'
				if (!path.includes(request)) return undefined
				// The period begins with the first matching request, and later ones keep its end.
				const end = until.get(request) ?? performance.now() + busyForMs.get(request)!
				until.set(request, end)
				return performance.now() < end ? bucket.refuse(503, 'SlowDown') : undefined
			}
			await adapter.putFile(film, 'film.mp4')
			expect(bucket.objects.get('film.mp4')!.bytes, kind).toHaveLength(21 * MIB)
		}),
	)
}, 60_000)

test('a bucket that takes nothing is given up within seconds, unless somebody waits', async () => {
	const { bucket, adapter } = await openBucket('oss')
	// The bucket starts uploads, but never answers when it gets their parts.
	bucket.misbehave = ({ method }) => (method === 'PUT' ? { afterMs: 60_000 } : undefined)
	writeFileSync(film, Buffer.alloc(9 * MIB))
	vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
	const given = new AbortController()
	const patient = adapter.putFile(film, 'a.mp4', { waits: true, signal: given.signal }).catch(({ name }) => name)
	const other = adapter.putFile(film, 'b.mp4').catch(({ message }) => message)
	// Each upload sends its 9 MiB in two parts, which makes four requests. The answer to the start
	// of an upload restarts its five seconds, so the clock is moved on only after that.
	await vi.waitFor(() => expect(bucket.requests.filter(({ method }) => method === 'PUT')).toHaveLength(4))
	vi.advanceTimersByTime(5000)
	vi.useRealTimers()
	expect(await other).toBe('The storage service did not answer within 5 seconds')
	// `patient` comes first in the race, so it would win if it had already settled.
	expect(await Promise.race([patient, 'still trying'])).toBe('still trying')
	given.abort()
	expect(await patient).toBe('AbortError')
	expect(bucket.uploads.size).toBe(0)
})
