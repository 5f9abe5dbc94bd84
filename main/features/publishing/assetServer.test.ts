/*
 * Starts a real asset server over two stored pictures, of which one belongs to the run, and asks
 * for them over HTTP. It covers the headers, the statuses for requests that are refused or fail,
 * and the closing of the server.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { assetsDir, userDataDir } from '../../core/paths'
import { startAssetServer } from './assetServer'

test('the assets of a run, and no others, can be read by who knows its token', async () => {
	vi.spyOn(console, 'error').mockReturnValue()
	mkdirSync(assetsDir, { recursive: true })
	// Begins with the PNG signature, so the type can be told from the content. `latin1` keeps
	// `\x89` a single byte.
	const png = Buffer.from('\x89PNG\r\n\x1a\n and more', 'latin1')
	for (const name of ['a.png', 'b.png']) writeFileSync(join(assetsDir, name), png)
	const [mine, foreign] = ['vellora-asset://asset/a.png', 'vellora-asset://asset/b.png'] as const
	const elsewhere = 'https://pictures.example/a.png'
	const server = await startAssetServer([mine, elsewhere], userDataDir)
	onTestFinished(() => server.close())

	const answer = await fetch(server.urlFor(mine))
	expect(Object.fromEntries(answer.headers)).toMatchObject({
		'access-control-allow-origin': '*',
		'cache-control': 'no-store',
		'content-length': String(png.length),
		'content-type': 'image/png',
	})
	expect(Buffer.from(await answer.arrayBuffer())).toEqual(png)
	expect(await server.sizeOf(mine)).toBe(png.length)

	const base = new URL(server.urlFor(mine)).origin
	const statusOf = async (url: string, method = 'GET') => (await fetch(url, { method })).status
	expect(await statusOf(server.urlFor(foreign))).toBe(403)
	// No token, a wrong one of the right length, and one with 32 characters but 96 bytes.
	// `timingSafeEqual` throws on unequal byte lengths, so a comparison of characters would end in
	// a 500 here.
	for (const token of ['', 'x'.repeat(32), '文'.repeat(32)])
		expect(await statusOf(`${base}/asset?u=${encodeURIComponent(mine)}&t=${token}`)).toBe(403)
	expect(await statusOf(server.urlFor(mine).replace('/asset?', '/asset/?'))).toBe(404)
	expect(await statusOf(`${base}/anything`, 'OPTIONS')).toBe(204)
	// This address is on the run's list and passes the checks, but no file can be had for it.
	expect(await statusOf(server.urlFor(elsewhere))).toBe(500)
	// The server is closed again when the test finishes, so closing twice must work.
	await server.close()
	await expect(fetch(server.urlFor(mine))).rejects.toThrow()
})
