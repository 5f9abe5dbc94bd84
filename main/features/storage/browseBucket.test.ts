/*
 * Checks listing, searching, deleting and downloading against a test bucket from `openBucket`. A
 * test puts objects straight into `bucket.objects` under their full keys, calls the functions with
 * keys relative to the root folder, and compares the results or what is left in the bucket. The
 * table of inputs needs no bucket, because it only asks the router's schemas.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { storageFile, userDataDir } from '../../core/paths'
import { createBucketFolder, listBucket, removeBucketObjects, searchBucket, signObjectUrls } from './browseBucket'
import { loadToFile } from './loadToFile'
import { storageRouter } from './storageRouter'

// The calls below name no configuration, so one left by an earlier test could answer them.
beforeEach(() => rmSync(storageFile, { force: true }))

/**
 * Listing, searching and deleting depend on keys alone here, so the objects can share one empty
 * content.
 */
const empty = { bytes: new Uint8Array(), type: '' }

test('pages see a folder of the bucket with pictures and films to show, and nothing outside the root folder', async () => {
	const { bucket, id } = await openBucket('tos', { rootPrefix: 'app', cdnBase: 'https://cdn.example' })
	for (const key of [
		'app/_gen-assets/1.png',
		'app/a/',
		'app/a/b/c.txt',
		'app/a/cat.png',
		'app/a/film.mp4',
		'other.png',
	]) {
		bucket.objects.set(key, empty)
	}
	// Neither `other.png`, which lies outside `app/`, nor the app's own copies in `_gen-assets/`
	// show up.
	expect(await listBucket({ prefix: '' })).toMatchObject({
		configId: id,
		folders: [{ name: 'a', prefix: 'a/' }],
		files: [],
		nextCursor: null,
		stableUrls: true,
		urlExpiresAt: null,
	})
	const { folders, files } = await listBucket({ prefix: 'a/' })
	// `app/a/b/c.txt` appears only as the folder `b`, and the placeholder `app/a/` isn't listed as
	// a file of its own folder.
	expect(folders).toEqual([{ name: 'b', prefix: 'a/b/' }])
	expect(files).toMatchObject([
		{ key: 'a/cat.png', category: 'image', url: 'https://cdn.example/app/a/cat.png' },
		{ key: 'a/film.mp4', category: 'video', url: expect.stringContaining('X-Tos-Signature') },
	])
	expect(files.map(({ thumbUrl }) => thumbUrl)).toEqual([
		'https://cdn.example/app/a/cat.png?x-tos-process=image/resize,w_320,h_320,m_lfit',
		'https://cdn.example/app/a/film.mp4?x-tos-process=video/snapshot,t_1000,f_jpg,w_320,m_fast',
	])
	await expect(listBucket({ prefix: '../' })).rejects.toThrow('Invalid object key: ../')
	// An invalid key such as `/x` is left out of the answer, while the other keys still get their
	// URLs.
	const { urls } = await signObjectUrls({ keys: ['a/cat.png', '/x'] })
	expect(urls).toEqual({ 'a/cat.png': 'https://cdn.example/app/a/cat.png' })
})

test('a search loses no match, however many there are and whatever is deleted meanwhile', async () => {
	const { bucket } = await openBucket('cos')
	// Odd indexes give 1250 matches, so with at most 200 files a page the search needs at least
	// seven pages.
	const keys = Array.from({ length: 2500 }, (_, index) => `films/${index % 2 ? 'Cat' : 'dog'}-${10_000 + index}.png`)
	for (const key of keys) bucket.objects.set(key, empty)
	const found: string[] = []
	let scanned = 0
	let cursor: string | null = null
	do {
		const page = await searchBucket({ prefix: '', query: ' cAt ', cursor })
		expect(page.files.length).toBeLessThanOrEqual(200)
		expect(page.truncated).toBe(page.nextCursor !== null)
		found.push(...page.files.map(({ key }) => key))
		scanned += page.scanned
		cursor = page.nextCursor
		// The next page has to go on correctly although the last match is gone. The expected list
		// comes from `keys`, so deleted matches still count.
		bucket.objects.delete(found.at(-1)!)
	} while (cursor)
	expect(found).toEqual(keys.filter((key) => key.includes('Cat')).sort())
	// The sum shows that no key was scanned twice or skipped between pages.
	expect(scanned).toBe(keys.length)
	// The query spans a slash, so it is compared with the path and not just with the file's name.
	expect(await searchBucket({ prefix: '', query: 'ms/dog-10000' })).toMatchObject({
		files: [{ key: 'films/dog-10000.png' }],
	})
})

test('a folder goes with everything in it, and only with that', async () => {
	const { bucket } = await openBucket('oss', { rootPrefix: 'app' })
	expect(await createBucketFolder({ prefix: 'a/', name: ' b ' })).toEqual({ prefix: 'a/b/' })
	await expect(createBucketFolder({ prefix: '', name: 'a/b' })).rejects.toThrow('Invalid folder name')
	// `a/bc.png` begins with `a/b` but not with `a/b/`, so it must survive the deletion of the
	// folder.
	for (const key of ['app/a/b/c/d.png', 'app/a/bc.png']) bucket.objects.set(key, empty)
	await removeBucketObjects({ keys: ['a/b/'], recursive: false })
	expect([...bucket.objects.keys()]).toEqual(['app/a/b/c/d.png', 'app/a/bc.png'])
	const { deleted } = await removeBucketObjects({ keys: ['a/b/'], recursive: true })
	// The placeholder went with the call before, yet the named key is still reported as deleted.
	expect(deleted).toEqual(['a/b/', 'a/b/c/d.png'])
	expect([...bucket.objects.keys()]).toEqual(['app/a/bc.png'])
})

test.each([
	['list', { limit: 201 }, false],
	['list', { prefix: 'a' }, false],
	['list', { prefix: 'a/../b/' }, false],
	['list', { prefix: 'a/' }, true],
	['signGet', { key: '/a' }, false],
	['signGet', { key: 'a\\b' }, false],
	['signGet', { key: 'a/' }, true],
	['remove', { keys: Array(1001).fill('a') }, false],
] as const)('%s of %o may be asked: %s', (name, input, isAllowed) => {
	expect(storageRouter[name].schema!.safeParse(input).success).toBe(isAllowed)
})

test('a download that breaks off leaves the older file as it is, and no half one', async () => {
	const { bucket, adapter } = await openBucket('tos')
	const folder = mkdtempSync(join(userDataDir, 'downloads-'))
	const path = join(folder, 'film.mp4')
	writeFileSync(path, 'an older film')
	bucket.objects.set('film.mp4', { bytes: Buffer.from('a film'), type: 'video/mp4' })
	// The first load breaks off after 4 of 6 bytes and the second gets a 404. The third finds no
	// prepared answer left and receives the stored object.
	bucket.answerNext({ hangUp: 'midway', body: Buffer.from('a fi') }, { status: 404 })
	const load = async () => loadToFile(await adapter.signGetUrl('film.mp4'), path)
	await expect(load()).rejects.toThrow('other side closed')
	await expect(load()).rejects.toThrow('"film.mp4" (HTTP 404)')
	// The folder is new, so a leftover partial file would appear beside `film.mp4`.
	expect([readdirSync(folder), readFileSync(path, 'utf8')]).toEqual([['film.mp4'], 'an older film'])
	await load()
	expect(readFileSync(path, 'utf8')).toBe('a film')
})
