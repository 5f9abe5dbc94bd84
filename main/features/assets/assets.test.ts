/*
 * Tests assets from storing to serving, on real files in the app's data folders. Most tests store
 * something through `storeAsset` or the router, then read it back with `resolveAssetBytes` or ask
 * `answerAssetRequest` for it, as a page would. The others try references that must be refused,
 * and the guessing of types from first bytes.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { assetsDir, assetThumbsDir, userDataDir } from '../../core/paths'
import { resolveAssetBytes, sniffMimeType } from './assetBytes'
import { answerAssetRequest } from './assetScheme'
import { assetsRouter } from './assetsRouter'
import { storeGeneratedAsset, storeUploadedAsset } from './storeAsset'

const png = (width: number, height = width) =>
	sharp({ create: { width, height, channels: 3, background: 'teal' } })
		.png()
		.toBuffer()
const textOf = async (reference: string) => Buffer.from((await resolveAssetBytes(reference)).bytes).toString()

test('what is stored is read back by its address, also of earlier releases, and by its path', async () => {
	const bytes = await png(4)
	const asset = await storeGeneratedAsset(bytes, 'image/png')
	expect(asset.path).toBe(join(assetsDir, `${asset.fileId}.png`))
	expect(asset.assetUrl).toBe(`vellora-asset://asset/${asset.fileId}.png`)
	// `replace` changes only the first match, which is the scheme at the start.
	const legacyUrl = asset.assetUrl.replace('vellora', 'tessaro')
	for (const reference of [asset.assetUrl, legacyUrl, asset.path, asset.dataUrl]) {
		expect(await resolveAssetBytes(reference)).toEqual({ bytes, mimeType: 'image/png' })
	}
	// Job records and answers contain assets as JSON. That must not contain the picture itself.
	expect(JSON.stringify({ ...asset })).not.toContain('base64')
	// GIF has no entry in `ASSET_EXT_BY_MIME`, so `assetExtOf` falls back to `bin`.
	expect((await storeGeneratedAsset(bytes, 'image/gif')).path).toMatch(/\.bin$/)
})

test('a file of this computer is copied in; what never ends is refused', async () => {
	const film = join(userDataDir, 'film.mp4')
	writeFileSync(film, 'frames')
	const ingest = (filePath: string) =>
		assetsRouter.ingestPath.handle([{ filePath, mimeType: 'video/mp4' }], { senderId: 1 })
	const asset = await ingest(film)
	expect(asset).toMatchObject({ mimeType: 'video/mp4', sizeBytes: 6 })
	expect(readFileSync(asset.path, 'utf8')).toBe('frames')
	// Taken after the successful copy, so the comparison below shows that refused files leave
	// nothing behind, not even a partial copy.
	const before = readdirSync(assetsDir)
	// This device yields bytes without end, so copying it would never finish.
	await expect(ingest('/dev/zero')).rejects.toThrow('Not a file: /dev/zero')
	await expect(ingest(join(userDataDir, 'gone.mp4'))).rejects.toThrow('ENOENT')
	expect(readdirSync(assetsDir)).toEqual(before)
	// Runs only the schema, without the handler: a relative path and a type outside the upload
	// list must fail before any file is touched.
	const accepts = (input: object) => assetsRouter.ingestPath.schema!.safeParse(input).success
	expect(accepts({ filePath: 'film.mp4', mimeType: 'video/mp4' })).toBe(false)
	expect(accepts({ filePath: film, mimeType: 'image/gif' })).toBe(false)
})

test('nothing outside the assets folder is read or served', async () => {
	// This file exists next to the assets folder, so a name that got out would really find
	// something.
	writeFileSync(join(userDataDir, 'providers.json'), 'secret')
	mkdirSync(join(assetsDir, 'frames'), { recursive: true })
	// A path in a subfolder is still inside, so the check may not demand a direct child.
	writeFileSync(join(assetsDir, 'frames/1.txt'), 'inside')
	expect(await textOf(join(assetsDir, 'frames/1.txt'))).toBe('inside')
	// These are ways to write the parent folder with encoded dots, slashes or a backslash, plus an
	// empty name and a percent sequence that is not complete UTF-8.
	for (const name of [
		'..%2Fproviders.json',
		'%2e%2e/providers.json',
		'..',
		'%2E%2E%2F',
		'',
		'..%5Cproviders.json',
		'%E0',
	]) {
		const url = `vellora-asset://asset/${name}`
		await expect(resolveAssetBytes(url), url).rejects.toThrow()
		const answer = await answerAssetRequest({ url })
		// Either answer will do: a status without a path, or a path at which no file exists.
		expect('path' in answer && existsSync(answer.path), url).toBe(false)
	}
	// Built as a string, because `join` would resolve the `..` at once. The path begins with the
	// assets folder and leaves it only when resolved.
	await expect(resolveAssetBytes(`${assetsDir}/../providers.json`)).rejects.toThrow(
		'Asset path escapes the assets directory',
	)
	await expect(resolveAssetBytes('https://example.com/a.png')).rejects.toThrow('Unsupported asset URL (expected data:')
})

// A declared type is taken as it stands. Without one the type is guessed from the bytes, and plain
// text matches no signature.
test.each([
	['data:text/plain;base64,5L2g5aW9', 'text/plain', '你好'],
	['data:,%E4%BD%A0%0A', 'application/octet-stream', '你\n'],
	['data:;base64,/9j/', 'image/jpeg', undefined],
])('data URL %s', async (url, mimeType, text) => {
	expect((await resolveAssetBytes(url)).mimeType).toBe(mimeType)
	if (text) expect(await textOf(url)).toBe(text)
})

// Between type and comma `decodeDataUrl` accepts nothing but `;base64`, so a charset makes the
// whole URL malformed.
test('a data URL with other parameters is refused', async () => {
	await expect(resolveAssetBytes('data:text/plain;charset=utf-8;base64,QQ==')).rejects.toThrow('Malformed data: URL')
})

// `latin1` turns each character into one byte; UTF-8 would make two of `\xff`. The `M4A ` case
// depends on its signature standing before the general `ftyp` one, which would call it a video.
test.each([
	['RIFF\n\n\n\nWEBPVP8 ', 'image/webp'],
	['RIFF\n\n\n\nWAVEfmt ', 'audio/wav'],
	['\0\0\0\x20ftypqt  ', 'video/mp4'],
	['\0\0\0\x1cftypM4A ', 'audio/mp4'],
	['\xff\xf3\x40', 'audio/mpeg'],
	['GIF89a', 'application/octet-stream'],
])('%j is %s', (text, mimeType) => expect(sniffMimeType(Buffer.from(text, 'latin1'))).toBe(mimeType))

test('pictures are served at the asked width from a copy that is made once', async () => {
	const { path, assetUrl, fileId } = await storeUploadedAsset({ bytes: await png(800, 400), mimeType: 'image/png' })
	const served = async (query: string) => (await answerAssetRequest({ url: `${assetUrl}${query}` })) as { path: string }
	// 16 and 4096 lie outside the range of 32 to 2048, and `wide` isn't a number, so no width
	// applies. 800 is allowed, but the picture is already that wide.
	for (const query of ['', '?w=16', '?w=4096', '?w=800', '?w=wide']) expect((await served(query)).path).toBe(path)

	const copy = join(assetThumbsDir, `${fileId}@320w.png`)
	// `parseInt` reads `320px` as 320, so two requests for the same copy run at once and must both
	// get it whole.
	const both = await Promise.all([served('?w=320'), served('?w=320px')])
	expect(both).toEqual([1, 2].map(() => ({ path: copy, type: 'image/png' })))
	expect(await sharp(readFileSync(copy)).metadata()).toMatchObject({ format: 'png', width: 320, height: 160 })

	// Other content in the copy's place shows whether a request uses the copy or makes it again.
	writeFileSync(copy, 'kept')
	await served('?w=320')
	expect(readFileSync(copy, 'utf8')).toBe('kept')
	// Times are in seconds since 1970, so the copy is now far older than its original and has to
	// be made anew.
	utimesSync(copy, 1, 1)
	await served('?w=320')
	expect(readFileSync(copy, 'utf8')).not.toBe('kept')
	// Neither the refused widths, the two simultaneous requests nor the remaking may leave another
	// file.
	expect(readdirSync(assetThumbsDir)).toEqual([`${fileId}@320w.png`])
})

test('copies stand as they are seen: turned photos upright, cut-outs see-through', async () => {
	const copyOf = async (bytes: Buffer, mimeType: string) => {
		const { assetUrl } = await storeUploadedAsset({ bytes, mimeType })
		const { path } = (await answerAssetRequest({ url: `${assetUrl}?w=100` })) as { path: string }
		return await sharp(readFileSync(path)).metadata()
	}
	const lying = sharp(await png(400, 200))
	// Orientation 6 means a quarter turn, so 400 by 200 is seen as 200 by 400, and 100 wide gives
	// 200 high.
	const photo = await lying.clone().withMetadata({ orientation: 6 }).jpeg().toBuffer()
	expect(await copyOf(photo, 'image/jpeg')).toMatchObject({ width: 100, height: 200 })
	expect(await copyOf(await lying.clone().webp().toBuffer(), 'image/webp')).toMatchObject({ format: 'jpeg' })
	// JPEG can't hold transparency, so a picture with an alpha channel needs another format than
	// the opaque one above.
	const cutOut = await lying.clone().ensureAlpha(0.5).webp().toBuffer()
	expect(await copyOf(cutOut, 'image/webp')).toMatchObject({ hasAlpha: true })
})
