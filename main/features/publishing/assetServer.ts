/*
 * Lends the media of a publishing run to web pages through a small HTTP server on the loopback
 * address. `urlFor` builds an address with the asset and a random token; a request must bring back
 * both before the file is looked up and sent. Requests and `sizeOf` share one table of files, so
 * each asset is normally resolved once. The caller has to call `close` when the run is over.
 */
import { timingSafeEqual } from 'node:crypto'
import { stat } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { mimeForName, newUuid } from '#shared'
import { answerWithFile } from '../../shell'
import { resolveAssetFile, sniffFile } from '../assets/assetBytes'

export interface AssetServer {
	/**
	 * Only builds the address. An asset outside the run's list gets one too, but the server
	 * answers it with 403.
	 */
	urlFor(assetUrl: string): string
	/** In bytes; 0 when it can't be read. */
	sizeOf(assetUrl: string): Promise<number>
	close(): Promise<void>
}

interface AssetFile {
	path: string
	type: string
	size: number
}

/** Pages of any site may read the media, if they know the token. */
const HEADERS = {
	'Access-Control-Allow-Origin': '*',
	'Access-Control-Allow-Methods': 'GET, OPTIONS',
	'Access-Control-Allow-Headers': '*',
}

/**
 * Serves only these assets, to pages on this computer. Assets without a file of their own are written into `folder`.
 */
export async function startAssetServer(assetUrls: string[], folder: string): Promise<AssetServer> {
	const token = newUuid().replaceAll('-', '')
	// The page of each account fetches the assets again, but a film in a bucket is downloaded only once.
	const files = new Map<string, Promise<AssetFile>>()
	// Stores the promise and not its result, so requests that arrive during a download wait for
	// the same one.
	const fileOf = (url: string) => {
		const file = files.get(url) ?? describeFile(url, folder)
		files.set(url, file)
		// Forgets a failure, so that the next request tries again. The caller still gets the
		// rejection through `file` itself.
		file.catch(() => files.delete(url))
		return file
	}

	const answer = async (request: IncomingMessage, response: ServerResponse) => {
		// A browser's preflight request is answered before the token is looked at.
		if (request.method === 'OPTIONS') return void response.writeHead(204, HEADERS).end()
		// `request.url` holds only the path and the query; the base is there because `URL` needs a
		// full address.
		const { pathname, searchParams } = new URL(request.url ?? '', 'http://127.0.0.1')
		if (pathname !== '/asset') return void response.writeHead(404, HEADERS).end()
		const url = searchParams.get('u') ?? ''
		if (!isToken(searchParams.get('t') ?? '', token) || !assetUrls.includes(url))
			return void response.writeHead(403, HEADERS).end()
		const { path, type } = await fileOf(url)
		await answerWithFile(request, response, { path, type, headers: { ...HEADERS, 'Cache-Control': 'no-store' } })
	}
	const server = createServer((request, response) => {
		answer(request, response).catch((error) => {
			console.error('[publishing] an asset was not read:', error)
			// Once the headers are out, the status can't change any more. Breaking the connection
			// shows the page that the file is incomplete.
			if (response.headersSent) response.destroy()
			else response.writeHead(500, HEADERS).end()
		})
	})
	await new Promise<void>((resolve, reject) => {
		server.once('error', reject)
		// Port 0 lets the system choose a free one, which is read from `address()` afterwards.
		server.listen(0, '127.0.0.1', resolve)
	})
	const { port } = (server.address() as AddressInfo | null) ?? {}
	if (!port) throw new Error('asset server failed to bind')

	return {
		urlFor: (url) => `http://127.0.0.1:${port}/asset?u=${encodeURIComponent(url)}&t=${token}`,
		sizeOf: (url) =>
			fileOf(url).then(
				({ size }) => size,
				() => 0,
			),
		close: () =>
			new Promise((resolve) => {
				// Resolves also if the server was closed before, because the error passed to the
				// callback is ignored.
				server.close(() => resolve())
				// `close` waits for open connections, so one that a page keeps alive would hold it
				// up.
				server.closeAllConnections()
			}),
	}
}

function isToken(given: string, token: string): boolean {
	const [bytes, expected] = [Buffer.from(given), Buffer.from(token)]
	// The lengths must be compared first, because `timingSafeEqual` throws if they differ.
	return bytes.length === expected.length && timingSafeEqual(bytes, expected)
}

async function describeFile(url: string, folder: string): Promise<AssetFile> {
	const path = await resolveAssetFile(url, folder)
	const { size } = await stat(path)
	const sniffed = await sniffFile(path)
	// The content decides the type. The file's name is asked only if the content isn't recognised.
	return { path, size, type: sniffed === 'application/octet-stream' ? mimeForName(path) : sniffed }
}
