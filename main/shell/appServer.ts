import { randomBytes, timingSafeEqual } from 'node:crypto'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join, normalize, sep } from 'node:path'
import type { Duplex } from 'node:stream'
import type { SchemeServer } from './bridge/servedAddress'
import { passOn, passSocketOn } from './devServer'
import { answerWithFile } from './fileAnswer'
import { answerScheme, type SchemeHandler } from './schemes'
import { webTypeOf } from './webTypeOf'

export interface AppServerOptions {
	/** The pages are at `http://<host>.localhost`, files of custom schemes at subdomains of `assets.<host>.localhost`. */
	host: string
	schemes: Record<string, SchemeHandler>
	pagesDir: string
	/** A development server to take the pages from. */
	devServer?: string
	/** A page opens its request channel. */
	onSocket(request: IncomingMessage, socket: Duplex, head: Buffer): void
}

export interface AppServer {
	/** The address of the app's own pages, without a slash at its end. Local storage belongs to it, so it never changes. */
	origin: string
	schemeServer: SchemeServer
	/**
	 * Makes the browser look for the hosts of pages and files at this server only. Otherwise another program could get
	 * the secret that each request contains.
	 */
	hostRules: string
	cookie: { name: string; value: string; url: string }
	close(): void
}

/** Serves the app's pages and files to its own browser, and to nobody else on this machine. */
export async function startAppServer(options: AppServerOptions): Promise<AppServer> {
	const secret = randomBytes(32).toString('hex')
	const pagesHost = `${options.host}.localhost`
	const assetsHost = `assets.${pagesHost}`
	const origin = `http://${pagesHost}`

	const isSecret = (text = ''): boolean => {
		const sent = Buffer.from(text)
		return sent.length === secret.length && timingSafeEqual(sent, Buffer.from(secret))
	}
	const isFromPage = ({ headers }: IncomingMessage): boolean =>
		headers.host === pagesHost && isSecret(/(?:^|;\s*)shell-secret=([^;]*)/.exec(headers.cookie ?? '')?.[1])

	const answer = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
		// The address of a custom scheme's file contains the secret, because the browser sends no cookies for `import()`
		// and for pictures whose pixels are read.
		const [, sent, path = ''] = /^\/([^/]*)\/(.*)$/.exec(request.url ?? '') ?? []
		if (request.headers.host?.endsWith(`.${assetsHost}`) && isSecret(sent)) {
			await answerScheme(options.schemes, path, request, response)
		} else if (!isFromPage(request)) response.writeHead(403).end()
		else if (options.devServer) passOn(options.devServer, request, response)
		else await answerWithPageFile(options.pagesDir, request, response)
	}

	const server = createServer((request, response) => {
		answer(request, response).catch((error) => {
			console.error('[shell] a request failed:', error)
			if (!response.headersSent) response.writeHead(500)
			response.end()
		})
	})
	server.on('upgrade', (request, socket, head) => {
		if (!isFromPage(request)) socket.destroy()
		else if (request.url?.startsWith('/shell-channel?')) options.onSocket(request, socket, head)
		else if (options.devServer) passSocketOn(options.devServer, request, socket, head)
		else socket.destroy()
	})
	await new Promise<void>((resolve, reject) => server.once('error', reject).listen(0, '127.0.0.1', resolve))
	const { port } = server.address() as AddressInfo

	return {
		origin,
		schemeServer: { schemes: Object.keys(options.schemes), host: assetsHost, secret },
		hostRules: [pagesHost, `*.${pagesHost}`].map((host) => `MAP ${host} 127.0.0.1:${port}`).join(','),
		cookie: { name: 'shell-secret', value: secret, url: origin },
		close: () => {
			server.close()
			server.closeAllConnections()
		},
	}
}

async function answerWithPageFile(pagesDir: string, request: IncomingMessage, response: ServerResponse): Promise<void> {
	const name = decodeURIComponent(new URL(request.url ?? '/', 'http://pages').pathname)
	const path = normalize(join(pagesDir, name === '/' ? 'index.html' : name))
	if (!path.startsWith(pagesDir + sep)) {
		response.writeHead(403).end()
		return
	}
	// Built files carry their content's hash in their name; the page itself must be asked for each time.
	const caching = path.startsWith(join(pagesDir, 'assets') + sep) ? 'private, max-age=31536000, immutable' : 'no-cache'
	const type = webTypeOf(path) ?? 'application/octet-stream'
	await answerWithFile(request, response, { path, type, headers: { 'Cache-Control': caching } })
}
