import { readFileSync } from 'node:fs'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fetch } from 'undici'
import { expect, onTestFinished, test, vi } from 'vitest'
import { importImageFromUrl } from './importFromUrl'
import { isPrivateOrLocalUrl } from './privateAddress'

/**
 * Vitest moves `vi.mock` above the imports, so what its factory uses has to be hoisted as well. A
 * test enters its names here before it connects.
 */
const addressOf = vi.hoisted(() => ({}) as Record<string, string[]>)
vi.mock('node:dns', () => ({
	lookup: (name: string, _options: object, callback: (error: null, found: object[]) => void) =>
		callback(
			null,
			addressOf[name]!.map((address) => ({ address, family: 4 })),
		),
}))

const JPEG = Buffer.from('\xff\xd8\xff and so on', 'latin1')

/**
 * Port 0 lets the system choose a free one, which is known only after `listening`.
 */
async function listen(answer: RequestListener): Promise<number> {
	const server = createServer(answer).listen(0, '127.0.0.1')
	await new Promise((resolve) => server.once('listening', resolve))
	onTestFinished(() => {
		server.close()
		// `close` alone would wait for answers that never end, as in the endless and the stalling
		// case.
		server.closeAllConnections()
	})
	return (server.address() as AddressInfo).port
}

/** Starts a server that stands in for a public web site. */
async function site(answer: RequestListener) {
	const port = await listen(answer)
	// The dispatcher is dropped, so the DNS check plays no part in these tests.
	const send = ((url: string, { dispatcher: _, ...request }: object & { dispatcher?: unknown }) =>
		fetch(url.replace('http://site.test', `http://127.0.0.1:${port}`), request)) as typeof fetch
	return (path: string, options = {}) =>
		importImageFromUrl({ url: `http://site.test${path}` }, { fetch: send, ...options })
}

test('a picture of the web becomes an asset of the type that its bytes tell', async () => {
	const load = await site((request, response) => {
		// `/5` leads to `/4` and so on down to `/0`, which makes five redirects, just as many as
		// `downloadPublic` follows. `/6` needs a sixth and fails.
		const step = Number(request.url!.slice(1))
		if (step > 0) response.writeHead(302, { location: `/${step - 1}` }).end()
		else response.writeHead(200, { 'content-type': 'application/octet-stream' }).end(JPEG)
	})
	const asset = await load('/5')
	expect(asset).toMatchObject({ mimeType: 'image/jpeg', sizeBytes: JPEG.length })
	expect(readFileSync(asset.path)).toEqual(JPEG)
	await expect(load('/6')).rejects.toThrow('下载失败 http://site.test/6: 重定向过多: http://site.test/6')
})

// `end` with the whole body lets Node announce its length, so 200 bytes can be refused before they
// are read. The endless answer has no length, so its size shows only while it arrives.
test.each<[reason: string, answer: RequestListener, message: string]>([
	['missing', (_, response) => response.writeHead(404).end(), '下载失败,状态码 404: http://site.test/x'],
	['empty', (_, response) => response.end(), '下载为空: http://site.test/x'],
	['GIF', (_, response) => response.end('GIF89a'), '非图片类型(application/octet-stream): http://site.test/x'],
	['announced as large', (_, response) => response.end(Buffer.alloc(200)), '超过 10MB 上限: http://site.test/x'],
	['endless', (_, response) => void setInterval(() => response.write(JPEG), 1).unref(), '超过 10MB 上限'],
	[
		'leads into the home network',
		(_, response) => response.writeHead(301, { location: 'http://10.0.0.1/router' }).end(),
		'重定向到本地/私网地址: http://10.0.0.1/router',
	],
	['leads nowhere', (_, response) => response.writeHead(301).end(), '重定向不可检查: http://site.test/x'],
])('refused: %s', async (_reason, answer, message) => {
	const load = await site(answer)
	// An `Error` is compared by its whole message, whereas a string would only have to occur in
	// it.
	await expect(load('/x', { maxBytes: 100 })).rejects.toThrow(new Error(`下载失败 http://site.test/x: ${message}`))
})

test('a site that stalls is given up', async () => {
	// The answer begins but never ends, so the time limit has to cover the body too.
	const load = await site((_, response) => void response.write(JPEG))
	await expect(load('/x', { timeoutMs: 100 })).rejects.toThrow('下载超时(100ms): http://site.test/x')
})

test('a public name that leads to this computer is never connected to', async () => {
	const heard = vi.fn()
	const port = await listen(heard)
	addressOf['rebind.test'] = ['127.0.0.1']
	const url = `http://rebind.test:${port}/`
	await expect(importImageFromUrl({ url })).rejects.toThrow(new Error(`拒绝本地/私网地址: ${url}`))
	expect(heard).not.toHaveBeenCalled()
})

test('local and private addresses, however they are written', () => {
	const hosts = (text: string) => text.split(' ').map((host) => `http://${host}/a.png`)
	const refused = hosts(
		'localhost localhost. a.localhost printer.local db.internal 127.0.0.1 127.1 0x7f000001 10.1.2.3 172.31.0.1 ' +
			'192.168.1.1 169.254.169.254 100.64.0.1 0.0.0.0 [::1] [::] [::ffff:127.0.0.1] [fd00::1] [fe80::1]',
	)
	const open = hosts(
		'example.com fc-barcelona.example fd.example fe80.example 172.32.0.1 198.18.0.7 8.8.8.8 [2606:4700::1]',
	)
	// Filtering makes a failure list the URLs that were judged wrongly.
	expect(refused.filter((url) => !isPrivateOrLocalUrl(url))).toEqual([])
	expect(open.filter(isPrivateOrLocalUrl)).toEqual([])
	expect(isPrivateOrLocalUrl('file:///etc/passwd')).toBe(true)
})
