import { rmSync } from 'node:fs'
import { beforeEach, expect, test } from 'vitest'
import { newUuid, STORAGE_KINDS } from '#shared'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { formerPlacesFile, storageFile } from '../../core/paths'
import { findBucketObject } from './findBucketObject'
import { renewUrls } from './renewUrls'
import { openStorage, removeStorageConfig, upsertStorageConfig } from './store'

beforeEach(() => {
	for (const file of [storageFile, formerPlacesFile]) rmSync(file, { force: true })
})

const picture = { bytes: new Uint8Array(Buffer.from('a cat')), type: 'image/png' }
const upload = `uploads/${newUuid()}/猫 1.png`
const textAt = async (url: string) => await (await fetch(url)).text()

test.each(STORAGE_KINDS)(
	'%s: an uploaded file is found again by a new configuration with another root folder',
	async (kind) => {
		const { bucket, adapter, id } = await openBucket(kind, { rootPrefix: 'old' })
		for (const key of [`old/${upload}`, 'old/library.png', 'elsewhere.png']) bucket.objects.set(key, picture)
		const sign = async (key: string) => (await adapter.signGetUrl(key)).replace(/(signature=)\w+/i, '$1old')
		const [uploaded, inserted, foreign] = await Promise.all(
			[`old/${upload}`, 'old/library.png', 'elsewhere.png'].map(sign),
		)
		await removeStorageConfig(id)
		expect(await renewUrls([{ url: uploaded!, endsSoon: true }])).toEqual({})
		await upsertStorageConfig({ ...bucket.config, rootPrefix: 'new' })

		const files = [uploaded, inserted, foreign].map((url) => ({ url: url!, endsSoon: true }))
		const renewed = await renewUrls(files)
		expect(Object.keys(renewed)).toEqual([uploaded, inserted])
		for (const { url, expiresAt } of Object.values(renewed)) {
			expect(await textAt(url)).toBe('a cat')
			expect(expiresAt).toBeGreaterThan(Date.now())
		}
		expect(await findBucketObject(foreign!)).toBeUndefined()
	},
)

test('an address is only changed when it leads nowhere, and for one of the same file', async () => {
	const { bucket, id } = await openBucket('oss', { cdnBase: 'https://old.example.com/media' })
	for (const key of [upload, 'cat.png', 'b/cat.png']) bucket.objects.set(key, picture)
	const renew = async (url: string, key: string, endsSoon = false) => {
		const { [url]: renewed } = await renewUrls([{ url, key, configId: id, endsSoon }])
		return renewed && { ...renewed, url: renewed.url.replace(/\?.*/, '') }
	}
	const old = 'https://old.example.com/media/cat.png'
	expect(await renew(old, 'cat.png')).toBeUndefined()
	await upsertStorageConfig({ id, kind: 'oss', cdnBase: 'new.example.com' })
	expect(await renew(old, 'cat.png')).toEqual({ url: 'https://new.example.com/cat.png', expiresAt: null })
	// The address belongs to a CDN that is no longer in the settings.
	const unknown = 'https://other.example.com'
	const moved = encodeURI(upload)
	expect(await renew(`${unknown}/media/${moved}`, upload)).toMatchObject({ url: `https://new.example.com/${moved}` })
	expect(await renew(`${unknown}/b/cat.png`, 'b/cat.png')).toMatchObject({ url: 'https://new.example.com/b/cat.png' })
	expect(await renew(`${unknown}/b/cat.png`, 'cat.png')).toBeUndefined()
	expect(await renew(`${unknown}/gone.png`, 'gone.png')).toBeUndefined()
})

test('a new access key replaces the signatures of the one before, but never a mistyped secret', async () => {
	const { bucket, id, adapter } = await openBucket('tos')
	bucket.objects.set(upload, picture)
	const url = await adapter.signGetUrl(upload)
	const renew = async (endsSoon: boolean) => (await renewUrls([{ url, endsSoon }]))[url]
	expect(await renew(false)).toBeUndefined()
	await upsertStorageConfig({ id, kind: 'tos', secretAccessKey: 'mistyped' })
	expect(await renew(true)).toBeUndefined()
	const { accessKeyId, secretAccessKey } = bucket.config
	await upsertStorageConfig({ id, kind: 'tos', secretAccessKey })
	const before = (await openStorage(id)).adapter.signGetUrl(upload)
	const ofAnotherKey = (await before).replace(accessKeyId, 'AKID-of-before')
	const { [ofAnotherKey]: renewed } = await renewUrls([{ url: ofAnotherKey, endsSoon: false }])
	expect(await textAt(renewed!.url)).toBe('a cat')
})

test('addresses are renewed by a key that may read files, but not list them', async () => {
	const { bucket, adapter } = await openBucket('oss')
	bucket.objects.set(upload, picture)
	const url = await adapter.signGetUrl(upload)
	bucket.misbehave = ({ path }) => (path.includes('uploads/') ? undefined : bucket.refuse(403, 'AccessDenied'))
	const { [url]: renewed } = await renewUrls([{ url, endsSoon: true }])
	expect(await textAt(renewed!.url)).toBe('a cat')
})
