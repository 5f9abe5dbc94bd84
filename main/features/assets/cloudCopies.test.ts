/*
 * Runs the storing, reading, signing and importing of assets against test buckets, and checks what
 * comes back and what each bucket was asked. A test usually stores an asset, then deletes the
 * local file or changes the bucket or its configuration, and reads or signs the same asset again.
 * `bucket.misbehave` decides how a bucket answers from then on, and `bucket.requests` grows with
 * what it was asked, so the order of the steps within a test matters.
 */
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { startBucket } from '../../../tests/app/buckets/startBucket'
import { storageFile } from '../../core/paths'
import { upsertStorageConfig } from '../storage/store'
import { resolveAssetBytes } from './assetBytes'
import { answerAssetRequest } from './assetScheme'
import { signGenerationRefs } from './generationRefs'
import { importImageFromUrl } from './importFromUrl'
import { storeGeneratedAsset } from './storeAsset'

// Storage settings live in a file that would outlast a test. `force` lets this pass when there is
// no such file yet.
beforeEach(() => rmSync(storageFile, { force: true }))

const bytes = (text: string) => new Uint8Array(Buffer.from(text))
const store = (text: string) => storeGeneratedAsset(bytes(text), 'image/png')

test('equal files have one copy, for which the bucket is asked once; a lost file comes back from it', async () => {
	const { bucket } = await openBucket('tos', { rootPrefix: 'app' })
	const first = await store('a cat')
	expect([...bucket.objects.keys()]).toEqual([expect.stringMatching(/^app\/_gen-assets\/[\da-f]{64}\.png$/)])
	// Counted after the first store, so an equal length later means that the second store sent
	// nothing at all.
	const asked = bucket.requests.length
	const second = await store('a cat')
	expect(bucket.requests).toHaveLength(asked)

	rmSync(second.path)
	// Asking for a small copy must not bring the lost file back. It has to be still missing when
	// signing starts, which shows that signing needs only the copy in the bucket.
	await answerAssetRequest({ url: `${second.assetUrl}?w=160&record=1` })
	expect(existsSync(second.path)).toBe(false)
	// `data:,x` is neither an asset URL nor an absolute path, so `copyOf` has nothing to upload
	// and its place in the list stays `undefined`.
	const [url, none] = await signGenerationRefs([second.assetUrl, 'data:,x'])
	expect(none).toBeUndefined()
	expect(await (await fetch(url!)).text()).toBe('a cat')
	expect(await resolveAssetBytes(second.assetUrl)).toMatchObject({ bytes: Buffer.from('a cat') })
	expect(readFileSync(second.path)).toEqual(readFileSync(first.path))
})

test('a lost file also comes back from a bucket that gets no copies any more, or has a new endpoint', async () => {
	const { id, bucket } = await openBucket('oss')
	const [moved, first, second] = [await store('a moved cat'), await store('a first cat'), await store('a second cat')]
	bucket.misbehave = ({ headers }) => (headers.host?.startsWith('localhost') ? bucket.refuse(403, 'Gone') : undefined)
	await upsertStorageConfig({ id, kind: 'oss', endpoint: bucket.config.endpoint.replace('localhost', '127.0.0.1') })
	rmSync(moved.path)
	expect(await resolveAssetBytes(moved.assetUrl)).toMatchObject({ bytes: Buffer.from('a moved cat') })
	bucket.misbehave = () => undefined
	// From here on another bucket is the default, while the first cat was stored when the old one
	// was.
	const { bucket: newDefault } = await openBucket('cos', { isDefault: true })
	rmSync(first.path)
	expect(await resolveAssetBytes(first.assetUrl)).toMatchObject({ bytes: Buffer.from('a first cat') })
	// The old id now carries the settings of the newer bucket, although the second cat was stored
	// while the id stood for the first one. The file has to come back all the same.
	await upsertStorageConfig({ id, ...newDefault.config })
	rmSync(second.path)
	expect(await resolveAssetBytes(second.assetUrl)).toMatchObject({ bytes: Buffer.from('a second cat') })
})

test('vendors get a copy that is there, also after somebody has tidied the bucket', async () => {
	const { bucket } = await openBucket('oss')
	const { assetUrl } = await store('a tidy cat')
	// The second round clears the copy that the first round put back, so a repair that works only
	// once would fail here.
	for (const _ of ['once', 'twice']) {
		bucket.objects.clear()
		const [url] = await signGenerationRefs([assetUrl])
		expect(await (await fetch(url!)).text()).toBe('a tidy cat')
	}
	const asked = bucket.requests.length
	await signGenerationRefs([assetUrl, assetUrl])
	// Two references to one asset share a single check, and nothing is uploaded because the object
	// is there.
	expect(bucket.requests.slice(asked).map(({ method }) => method)).toEqual(['HEAD'])
})

test('a configuration that is pointed at another bucket gets its copies anew', async () => {
	const { id } = await openBucket('cos')
	const { assetUrl } = await store('a dog')
	const other = await startBucket('cos')
	// The id stays the same while the bucket behind it is a new, empty one. Remembering copies by
	// id alone would give a URL that leads to nothing.
	await upsertStorageConfig({ id, ...other.config })
	const [url] = await signGenerationRefs([assetUrl])
	expect(await (await fetch(url!)).text()).toBe('a dog')
	other.close()
})

test('an asset is there at once when the bucket never answers, and stays when that refuses it', async () => {
	const { bucket } = await openBucket('oss')
	// Keeps the expected complaint out of the test output and records it, because the failed copy
	// is logged and not thrown.
	const complain = vi.spyOn(console, 'error').mockImplementation(() => {})
	bucket.misbehave = () => bucket.refuse(403, 'AccessDenied')
	expect(readFileSync((await store('a refused one')).path, 'utf8')).toBe('a refused one')
	expect(complain).toHaveBeenCalledWith(
		expect.stringMatching(/^\[assets\] cloud write-through failed for .*AccessDenied/),
	)
	// A store that waited for this answer would take at least 20 seconds.
	bucket.misbehave = () => ({ afterMs: 20_000 })
	expect(readFileSync((await store('a patient one')).path, 'utf8')).toBe('a patient one')
})

test('a picture in the own bucket is taken in as an asset, also by an address that has expired', async () => {
	const { bucket, adapter } = await openBucket('cos')
	// `latin1` turns `\x89` into the single byte with which a PNG begins. UTF-8 would make two
	// bytes of it.
	const picture = Buffer.from('\x89PNG and so on', 'latin1')
	bucket.objects.set('cat.png', { bytes: picture, type: 'image/png' })
	// Without its signature the address can't be used as it stands, so the picture has to be read
	// with the keys of the configuration.
	const url = (await adapter.signGetUrl('cat.png')).replace(/\?.*/, '?old')
	const { assetUrl, path } = await importImageFromUrl({ url })
	expect(assetUrl).toMatch(/^vellora-asset:.+\.png$/)
	expect(readFileSync(path)).toEqual(picture)
})

// No server is started for port 1, so reading must go to the bucket itself, even though the signed
// addresses begin with the CDN's.
test.each<[string, { cdnBase?: string }]>([
	['without a CDN', {}],
	['with a CDN', { cdnBase: 'http://localhost:1/media' }],
])('%s: addresses in the own buckets are read and signed anew, whatever their age; no others', async (_, settings) => {
	const { bucket, adapter } = await openBucket('oss', { rootPrefix: 'app', ...settings })
	// The space and the Chinese character are escaped in a URL, so finding the object also depends
	// on turning them back into the key.
	bucket.objects.set('app/a/猫 1.png', { bytes: bytes('a cat'), type: 'image/png' })
	const own = (await adapter.signGetUrl('app/a/猫 1.png')).replace(/\?.*/, '?Expires=1')
	expect(await resolveAssetBytes(own)).toMatchObject({ bytes: Buffer.from('a cat') })
	const [fresh, foreign] = await signGenerationRefs([own, 'https://example.com/app/a/cat.png'])
	expect(fresh).toContain(settings.cdnBase ?? 'x-oss-signature=')
	expect(foreign).toBeUndefined()
	const origin = new URL(bucket.config.endpoint).origin
	// Another host, the own host outside `rootPrefix`, and a path that only seems to be inside:
	// `/app/../elsewhere.png` becomes `/elsewhere.png` once the URL is parsed.
	for (const url of ['https://example.com/app/a.png', `${origin}/elsewhere.png`, `${origin}/app/../elsewhere.png`]) {
		await expect(resolveAssetBytes(url), url).rejects.toThrow('Unsupported asset URL')
	}
})
