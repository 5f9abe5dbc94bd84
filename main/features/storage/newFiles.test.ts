/*
 * Checks on each kind of storage that `mustBeNew` keeps a file that is already there, even when
 * two uploads race for its name. The films consist of one repeated letter, so the bytes left in
 * the bucket tell whose upload won.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { STORAGE_KINDS } from '#shared'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import type { VendorRequest } from '../../../tests/app/vendors/startVendor'
import { userDataDir } from '../../core/paths'

const MIB = 1024 * 1024
/**
 * The largest is sent in three parts of 8, 8 and 5 MiB, so that both ways of completing a file are
 * covered.
 */
const SIZES = [0, 5, 21 * MIB]

function film(content: string, size: number): string {
	const path = join(userDataDir, `${content}.mp4`)
	writeFileSync(path, Buffer.alloc(size, content))
	return path
}

/**
 * The request that makes the file appear: a PUT of the whole, or the POST that puts its parts
 * together.
 */
const wholeFile = ({ method, path }: VendorRequest) =>
	method === 'PUT' ? !path.includes('partNumber') : method === 'POST' && path.includes('uploadId')

test.each(STORAGE_KINDS)(
	'%s: of two films that get one name at once the first stays, also where nobody may look',
	async (kind) => {
		const { bucket, adapter } = await openBucket(kind)
		for (const mayLook of [true, false]) {
			bucket.misbehave = ({ method }) =>
				method === 'HEAD' && !mayLook ? bucket.refuse(403, 'AccessDenied') : undefined
			for (const size of SIZES.filter((size) => mayLook || size > 0)) {
				const key = `${size} ${mayLook}.mp4`
				const ends = await Promise.allSettled(
					['a', 'b'].map((content) => adapter.putFile(film(content, size), key, { mustBeNew: true })),
				)
				const kept = ends.findIndex(({ status }) => status === 'fulfilled')
				// If neither upload had won, `kept` would be -1 and `ends[2]` undefined, which
				// fails the match. Two empty films have the same bytes, so their race isn't
				// judged.
				if (size > 0) {
					expect(ends[1 - kept], key).toMatchObject({ reason: { reason: { name: 'nameTaken' } } })
					expect(Buffer.from(bucket.objects.get(key)!.bytes).equals(Buffer.alloc(size, 'ab'[kept]))).toBe(true)
				}
				await expect(adapter.putFile(film('c', size), key, { mustBeNew: true })).rejects.toThrow(
					'The name is now taken',
				)
				await adapter.putFile(film('c', size), key)
				expect(Buffer.from(bucket.objects.get(key)!.bytes).equals(Buffer.alloc(size, 'c'))).toBe(true)
			}
		}
		expect(bucket.uploads.size).toBe(0)
	},
)

test.each(STORAGE_KINDS)('%s: a new film whose answer was lost is not in its own way', async (kind) => {
	const { bucket, adapter } = await openBucket(kind)
	for (const size of SIZES) {
		let lost = 0
		// Only completing requests are counted, and the first one's answer is dropped. A count
		// above one shows that the upload asked again and met its own file.
		bucket.losesAnswer = (request) => wholeFile(request) && lost++ === 0
		await adapter.putFile(film('a', size), `${size}.mp4`, { mustBeNew: true })
		expect(lost).toBeGreaterThan(1)
		expect(bucket.objects.get(`${size}.mp4`)!.bytes).toHaveLength(size)
	}
	expect(bucket.uploads.size).toBe(0)
})
