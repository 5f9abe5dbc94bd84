/*
 * Checks when `renewUrls` replaces the address of a stored file, and that the new address leads to
 * the same file. The tests sign an address, change or remove the configuration behind it, and then
 * fetch what they get back, where "a cat" is the right picture and "a dog" a different one under
 * the same key. `endsSoon` asks for a replacement even while the old address still works; without
 * it, only an address that no longer works is replaced.
 */
import { rmSync } from 'node:fs'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { newUuid, STORAGE_KINDS } from '#shared'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { startBucket } from '../../../tests/app/buckets/startBucket'
import { formerPlacesFile, storageFile } from '../../core/paths'
import { findBucketObject } from './findBucketObject'
import { renewUrls } from './renewUrls'
import { openStorage, removeStorageConfig, upsertStorageConfig } from './store'

// Configurations and former places are both searched for a file, so those of an earlier test could
// change the result.
beforeEach(() => {
	for (const file of [storageFile, formerPlacesFile]) rmSync(file, { force: true })
})

const picture = { bytes: new Uint8Array(Buffer.from('a cat')), type: 'image/png' }
/**
 * The random folder makes this key unmistakable in whatever bucket it turns up, unlike a plain
 * name such as `hero.png`. The character and the space in the name have to survive the encoding in
 * addresses.
 */
const upload = `uploads/${newUuid()}/猫 1.png`
const textAt = async (url: string) => await (await fetch(url)).text()

test.each(STORAGE_KINDS)(
	'%s: an uploaded file is found again by a new configuration with another root folder',
	async (kind) => {
		const { bucket, adapter, id } = await openBucket(kind, { rootPrefix: 'old' })
		for (const key of [`old/${upload}`, 'old/library.png', 'elsewhere.png']) bucket.objects.set(key, picture)
		// Spoils the signature, so a picture can only be loaded through an address that was signed
		// anew.
		const sign = async (key: string) => (await adapter.signGetUrl(key)).replace(/(signature=)\w+/i, '$1old')
		const [uploaded, inserted, foreign] = await Promise.all(
			[`old/${upload}`, 'old/library.png', 'elsewhere.png'].map(sign),
		)
		await removeStorageConfig(id)
		// Without a configuration there is no access key to sign with, so nothing is renewed.
		expect(await renewUrls([{ url: uploaded!, endsSoon: true }])).toEqual({})
		await upsertStorageConfig({ ...bucket.config, rootPrefix: 'new' })

		const files = [uploaded, inserted, foreign].map((url) => ({ url: url!, endsSoon: true }))
		const renewed = await renewUrls(files)
		// `old/library.png` is outside the new root folder, but the remembered place still has
		// `old` as its root. `elsewhere.png` was in neither folder, so it doesn't count as a file
		// of this storage.
		expect(Object.keys(renewed)).toEqual([uploaded, inserted])
		for (const { url, expiresAt } of Object.values(renewed)) {
			expect(await textAt(url)).toBe('a cat')
			expect(expiresAt).toBeGreaterThan(Date.now())
		}
		expect(await findBucketObject(foreign!)).toBeUndefined()
	},
)

test.each(STORAGE_KINDS)('%s: a storage that gets the bucket of the next film keeps the old pictures', async (kind) => {
	const { bucket: old, adapter, id } = await openBucket(kind)
	const next = await startBucket(kind, { bucket: 'next-1250000000', accessKeyId: 'AKID-of-the-next' })
	onTestFinished(next.close)
	const keys = ['hero.png', upload]
	for (const key of keys) {
		old.objects.set(key, picture)
		next.objects.set(key, { ...picture, bytes: Buffer.from('a dog') })
	}
	const urls = await Promise.all(keys.map((key) => adapter.signGetUrl(key)))
	/** What a board shows at once and after a week, and what it lends to vendors. */
	const shown = async () => {
		const renewed = [false, true].map((endsSoon) =>
			renewUrls(urls.map((url, index) => ({ url, key: keys[index], configId: id, endsSoon }))),
		)
		// An address that isn't renewed is missing from the result and becomes `undefined` here,
		// which means that the board keeps the old one.
		const [now, later] = (await Promise.all(renewed)).map((renewed) => urls.map((url) => renewed[url]?.url))
		const lent = urls.map(async (url) => {
			const object = await findBucketObject(url)
			return await object?.adapter.signGetUrl(object.key)
		})
		const read = (shown: (string | undefined)[] = []) => Promise.all(shown.map((url) => url && textAt(url)))
		return { now: await read(now), later: await read(later), lent: await read(await Promise.all(lent)) }
	}
	// The access key is left out, so the configuration moves to the next bucket but keeps the key
	// that the old bucket accepts.
	const { accessKeyId, ...settings } = next.config
	await upsertStorageConfig({ id, ...settings })
	const cats = ['a cat', 'a cat']
	// At first the old addresses still work and stay as they are. Once they end, new ones are
	// signed for the old bucket, not for the dogs in the next one.
	expect(await shown()).toEqual({ now: [undefined, undefined], later: cats, lent: cats })
	// An order then fails because the bucket doesn't answer, and not because its picture can't be found.
	const mendLine = old.cutLine()
	const [hero, uploaded] = await Promise.all(urls.map(findBucketObject))
	// An unreachable bucket is no proof that the file is gone, so the old bucket is still the one
	// returned.
	expect([hero?.ctx.bucket, uploaded?.ctx.bucket]).toEqual([old.config.bucket, old.config.bucket])
	expect(await renewUrls(urls.map((url) => ({ url, endsSoon: true })))).toEqual({})
	mendLine()
	// The former bucket refuses the new access key, so the app can't find out whether `hero.png` is still there.
	await upsertStorageConfig({ id, kind, accessKeyId })
	// The uploaded file's key is unmistakable, so the copy in the next bucket may replace it.
	// Another bucket's `hero.png` could be a different picture, so that address is left alone.
	const upToDate = [undefined, 'a dog']
	expect(await shown()).toEqual({ now: upToDate, later: upToDate, lent: upToDate })
	// Now the old bucket itself says that the files are gone, which lets the next bucket's
	// `hero.png` take over too.
	old.misbehave = () => old.refuse(404, 'NoSuchKey')
	expect(await shown()).toMatchObject({ now: ['a dog', 'a dog'], later: ['a dog', 'a dog'] })
})

test('a file of another bucket isn’t taken for the old one, though both buckets have the same name', async () => {
	const { bucket: old, adapter, id } = await openBucket('cos')
	// Started with the default settings, both buckets have one name and differ only in their
	// endpoint.
	const next = await startBucket('cos')
	onTestFinished(next.close)
	old.objects.set('cat.png', picture)
	next.objects.set('cat.png', { ...picture, bytes: Buffer.from('a dog') })
	const url = await adapter.signGetUrl('cat.png')
	await upsertStorageConfig({ id, kind: 'cos', endpoint: next.config.endpoint })
	const { [url]: renewed } = await renewUrls([{ url, key: 'cat.png', configId: id, endsSoon: true }])
	expect(await textAt(renewed!.url)).toBe('a cat')
})

test('a picture from the library is found at the new endpoint of its bucket, though the old one refuses', async () => {
	const { bucket, adapter, id } = await openBucket('oss')
	bucket.objects.set('cat.png', picture)
	const url = await adapter.signGetUrl('cat.png')
	// The same server answers under both host names but refuses `localhost`, so the old address
	// fails although the file is still there.
	bucket.misbehave = ({ headers }) =>
		headers.host?.startsWith('localhost') ? bucket.refuse(403, 'PublicEndpointForbidden') : undefined
	const endpoint = bucket.config.endpoint.replace('localhost', '127.0.0.1')
	await upsertStorageConfig({ id, kind: 'oss', endpoint })
	// A mistyped endpoint in another configuration doesn't prevent that.
	await upsertStorageConfig({ ...bucket.config, kind: 'tos', endpoint: 'tos .example.com' })
	const { [url]: renewed } = await renewUrls([{ url, key: 'cat.png', configId: id, endsSoon: false }])
	expect(await textAt(renewed!.url)).toBe('a cat')
})

test('an address is only changed when it leads nowhere, and for one of the same file', async () => {
	const { bucket, id } = await openBucket('oss', { cdnBase: 'https://old.example.com/media' })
	for (const key of [upload, 'cat.png', 'b/cat.png']) bucket.objects.set(key, picture)
	const renew = async (url: string, key: string, endsSoon = false) => {
		const { [url]: renewed } = await renewUrls([{ url, key, configId: id, endsSoon }])
		// The query is cut off, so that only the place of the file is compared.
		return renewed && { ...renewed, url: renewed.url.replace(/\?.*/, '') }
	}
	const old = 'https://old.example.com/media/cat.png'
	expect(await renew(old, 'cat.png')).toBeUndefined()
	await upsertStorageConfig({ id, kind: 'oss', cdnBase: 'new.example.com' })
	// The former base ended in `/media`, so that folder is dropped from the path and `cat.png`
	// remains as the key.
	expect(await renew(old, 'cat.png')).toEqual({ url: 'https://new.example.com/cat.png', expiresAt: null })
	// The address belongs to a CDN that is no longer in the settings.
	const unknown = 'https://other.example.com'
	const moved = encodeURI(upload)
	// Nothing tells that `media` belonged to the unknown CDN's base, but the random folder in the
	// key identifies the file anyway.
	expect(await renew(`${unknown}/media/${moved}`, upload)).toMatchObject({ url: `https://new.example.com/${moved}` })
	expect(await renew(`${unknown}/b/cat.png`, 'b/cat.png')).toMatchObject({ url: 'https://new.example.com/b/cat.png' })
	// The path could mean the other file, `b/cat.png`, so a key that matches only its end isn't
	// enough. In the next case the key fits, but the bucket has no such file.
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
	// Even an address that ends soon is kept, because one signed with the wrong secret wouldn't
	// work at all.
	expect(await renew(true)).toBeUndefined()
	const { accessKeyId, secretAccessKey } = bucket.config
	await upsertStorageConfig({ id, kind: 'tos', secretAccessKey })
	const before = (await openStorage(id)).adapter.signGetUrl(upload)
	// Makes the address look as if another access key had signed it. It is then replaced although
	// `endsSoon` is false.
	const ofAnotherKey = (await before).replace(accessKeyId, 'AKID-of-before')
	const { [ofAnotherKey]: renewed } = await renewUrls([{ url: ofAnotherKey, endsSoon: false }])
	expect(await textAt(renewed!.url)).toBe('a cat')
})

test('addresses are renewed by a key that may read files, but not list them', async () => {
	const { bucket, adapter } = await openBucket('oss')
	bucket.objects.set(upload, picture)
	const url = await adapter.signGetUrl(upload)
	// Whatever isn't about the uploaded file itself is refused, so the file has to be found by
	// asking for its key directly.
	bucket.misbehave = ({ path }) => (path.includes('uploads/') ? undefined : bucket.refuse(403, 'AccessDenied'))
	const { [url]: renewed } = await renewUrls([{ url, endsSoon: true }])
	expect(await textAt(renewed!.url)).toBe('a cat')
})
