import { randomBytes, timingSafeEqual } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingMessage, request as requestFrom, type ServerResponse } from 'node:http'
import { dirname, extname, join, normalize, sep } from 'node:path'
import type { Duplex } from 'node:stream'
import { answerWithFile, type FileAnswer } from './fileAnswer'

const TYPES: Record<string, string> = {
	'.html': 'text/html; charset=utf-8',
	'.js': 'text/javascript; charset=utf-8',
	'.css': 'text/css; charset=utf-8',
	'.json': 'application/json',
	'.svg': 'image/svg+xml',
	'.png': 'image/png',
	'.ico': 'image/x-icon',
	'.woff2': 'font/woff2',
	'.mp3': 'audio/mpeg',
	'.wasm': 'application/wasm',
}
const SECRET_COOKIE = 'shell-secret'
/** Below the ports that systems hand out by themselves, so that nobody else gets ours between two runs. */
const [FIRST_PORT, PORTS] = [20_000, 12_000]

export interface SchemeRequest {
	url: string
	method: string
}
export type SchemeAnswer = FileAnswer | { status: number; headers?: Record<string, string>; body?: string | Uint8Array }
/** Answers requests for a custom scheme; the URL arrives as the page wrote it. */
export type SchemeHandler = (request: SchemeRequest) => Promise<SchemeAnswer> | SchemeAnswer

export interface AppServerOptions {
	/** The pages live at `http://<host>.localhost`, files of custom schemes at `http://assets.<host>.localhost`. */
	host: string
	pagesDir: string
	/** Remembers the port: the pages' local storage belongs to their address. */
	portFile: string
	/** A development server to take the pages from. */
	devServer?: string
	onSocket(request: IncomingMessage, socket: Duplex, head: Buffer): void
}

export interface AppServer {
	/** The address of the app's own pages, without a slash at its end. */
	origin: string
	assetsOrigin: string
	cookies: { name: string; value: string; url: string }[]
	schemes: Map<string, SchemeHandler>
	close(): void
}

/** Serves the app's pages and files to its own browser, and to nobody else on this machine. */
export async function startAppServer(options: AppServerOptions): Promise<AppServer> {
	const secret = randomBytes(32).toString('hex')
	const schemes = new Map<string, SchemeHandler>()
	const pagesHost = `${options.host}.localhost`
	const assetsHost = `assets.${pagesHost}`
	let port = 0

	const isOurs = (request: IncomingMessage): boolean => {
		const sent = Buffer.from(/(?:^|;\s*)shell-secret=([^;]*)/.exec(request.headers.cookie ?? '')?.[1] ?? '')
		return sent.length === secret.length && timingSafeEqual(sent, Buffer.from(secret))
	}

	const answer = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
		const url = request.url ?? '/'
		if (!isOurs(request)) response.writeHead(403).end()
		else if (request.headers.host === `${assetsHost}:${port}`) await answerScheme(schemes, request, response)
		else if (request.headers.host !== `${pagesHost}:${port}`) response.writeHead(403).end()
		else if (options.devServer) passOn(options.devServer, request, response)
		else await answerWithPageFile(options.pagesDir, url, request, response)
	}

	const server = createServer((request, response) => {
		answer(request, response).catch((error) => {
			console.error('[shell] a request failed:', error)
			if (!response.headersSent) response.writeHead(500)
			response.end()
		})
	})
	server.on('upgrade', (request, socket, head) => {
		const isForPages = request.headers.host === `${pagesHost}:${port}` && request.url?.startsWith('/shell-channel?')
		if (isForPages && isOurs(request)) options.onSocket(request, socket, head)
		else socket.destroy()
	})
	port = await listenOnRememberedPort(server, options.portFile)

	const origin = `http://${pagesHost}:${port}`
	const assetsOrigin = `http://${assetsHost}:${port}`
	return {
		origin,
		assetsOrigin,
		cookies: [origin, assetsOrigin].map((url) => ({ name: SECRET_COOKIE, value: secret, url })),
		schemes,
		close: () => {
			server.close()
			server.closeAllConnections()
		},
	}
}

async function answerWithPageFile(
	pagesDir: string,
	url: string,
	request: IncomingMessage,
	response: ServerResponse,
): Promise<void> {
	const name = decodeURIComponent(new URL(url, 'http://pages').pathname)
	const path = normalize(join(pagesDir, name === '/' ? 'index.html' : name))
	if (!path.startsWith(pagesDir + sep)) {
		response.writeHead(403).end()
		return
	}
	// Built files carry their content's hash in their name; the page itself must be asked for each time.
	const caching = path.startsWith(join(pagesDir, 'assets') + sep) ? 'private, max-age=31536000, immutable' : 'no-cache'
	const type = TYPES[extname(path)] ?? 'application/octet-stream'
	await answerWithFile(request, response, { path, type, headers: { 'Cache-Control': caching } })
}

/** `vellora-asset://a/b?w=1` is asked for as `/vellora-asset/a/b?w=1` on the assets' host. */
async function answerScheme(
	schemes: Map<string, SchemeHandler>,
	request: IncomingMessage,
	response: ServerResponse,
): Promise<void> {
	const [, scheme = '', rest = ''] = /^\/([^/]+)\/(.*)$/.exec(request.url ?? '') ?? []
	const answer = await schemes.get(scheme)?.({ url: `${scheme}://${rest}`, method: request.method ?? 'GET' })
	// An uploaded page must stay a file: no scripts, no frames of its own.
	const headers = {
		'Access-Control-Allow-Origin': '*',
		'Content-Security-Policy': 'sandbox',
		'X-Content-Type-Options': 'nosniff',
	}
	if (!answer) response.writeHead(404).end()
	else if ('path' in answer) {
		await answerWithFile(request, response, { ...answer, headers: { ...headers, ...answer.headers } })
	} else response.writeHead(answer.status, { ...headers, ...answer.headers }).end(answer.body)
}

function passOn(devServer: string, request: IncomingMessage, response: ServerResponse): void {
	const { host: _, cookie: __, ...headers } = request.headers
	const forward = requestFrom(new URL(request.url ?? '/', devServer), { method: request.method, headers }, (answer) => {
		response.writeHead(answer.statusCode ?? 502, answer.headers)
		answer.pipe(response)
	})
	forward.on('error', () => response.writeHead(502).end())
	request.pipe(forward)
}

async function listenOnRememberedPort(server: ReturnType<typeof createServer>, portFile: string): Promise<number> {
	const remembered = rememberedPort(portFile)
	for (let attempt = 0; attempt < 20; attempt++) {
		const port = attempt === 0 && remembered ? remembered : FIRST_PORT + Math.floor(Math.random() * PORTS)
		if (!(await listen(server, port))) continue
		if (port !== remembered) {
			if (remembered) console.warn(`[shell] port ${remembered} is taken; the pages' settings start anew`)
			mkdirSync(dirname(portFile), { recursive: true, mode: 0o700 })
			writeFileSync(portFile, String(port), { mode: 0o600 })
		}
		return port
	}
	throw new Error('No free port was found for the pages')
}

function rememberedPort(portFile: string): number | undefined {
	try {
		const port = Number(readFileSync(portFile, 'utf8'))
		return Number.isInteger(port) && port > 1023 && port < 65_536 ? port : undefined
	} catch {
		return undefined
	}
}

function listen(server: ReturnType<typeof createServer>, port: number): Promise<boolean> {
	return new Promise((resolve, reject) => {
		const failed = (error: NodeJS.ErrnoException) => {
			if (error.code === 'EADDRINUSE' || error.code === 'EACCES') resolve(false)
			else reject(error)
		}
		server.once('error', failed)
		server.listen(port, '127.0.0.1', () => {
			server.off('error', failed)
			resolve(true)
		})
	})
}
