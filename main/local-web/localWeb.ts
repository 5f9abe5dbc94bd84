import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setLocalWebUrl } from '../core/webBaseUrl'
import { authService } from '../features/auth/authService'
import { type Answer, createRoutes } from './routes'

const MAX_BODY_BYTES = 65_536

const SAFE_HEADERS = {
	'cache-control': 'no-store',
	'content-security-policy':
		"default-src 'none'; style-src 'unsafe-inline'; font-src 'self'; img-src data:; form-action 'self'; frame-ancestors 'none'; base-uri 'none'",
	'cross-origin-resource-policy': 'same-origin',
	// Other sites must not learn the address of a confirmation page, because it contains the code. `no-referrer` would
	// also hide the origin of forms, which `routes.ts` needs.
	'referrer-policy': 'same-origin',
	'x-content-type-options': 'nosniff',
}

export interface LocalWebOptions {
	/** Does a sign-in of this app wait for the code? No other code can be confirmed. */
	isAwaited?: (code: string) => boolean
}

export interface LocalWeb {
	url: string
	close(): Promise<void>
}

/**
 * Accounts, statistics and help pages for this computer alone, so that the app works without any service outside.
 * Undefined when another web service is set.
 */
export async function startLocalWeb({
	isAwaited = authService.isAwaited,
}: LocalWebOptions = {}): Promise<LocalWeb | undefined> {
	if (process.env.VELLORA_WEB_URL) return undefined
	const routes = createRoutes(isAwaited)
	let url = ''

	async function answer(request: IncomingMessage): Promise<Answer> {
		// `Host` shows whether a web site has pointed its own domain at this computer, and `Origin` whether another site
		// has sent a form. Both are refused.
		if (request.headers.host !== new URL(url).host) return { status: 421 }
		if (request.headers.origin !== undefined && request.headers.origin !== url) return { status: 403 }
		const target = new URL(request.url ?? '/', url)
		const route = routes[`${request.method} ${target.pathname}`]
		if (!route) return { status: 404 }
		const body = await readBody(request)
		return body === undefined ? { status: 413 } : route({ url: target, headers: request.headers, body })
	}

	const server = createServer((request, response) => {
		void answer(request)
			.catch((error): Answer => {
				console.error('[local-web]', error)
				return { status: 500 }
			})
			.then((result) => send(response, result))
	})
	await new Promise<void>((listening, failed) => {
		server.once('error', failed).listen(0, '127.0.0.1', listening)
	})
	url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
	setLocalWebUrl(url)
	return {
		url,
		close() {
			setLocalWebUrl(undefined)
			const closed = new Promise<void>((resolve) => server.close(() => resolve()))
			server.closeAllConnections()
			return closed
		},
	}
}

async function readBody(request: IncomingMessage): Promise<string | undefined> {
	const chunks: Buffer[] = []
	let size = 0
	for await (const chunk of request as AsyncIterable<Buffer>) {
		size += chunk.length
		if (size > MAX_BODY_BYTES) return undefined
		chunks.push(chunk)
	}
	return Buffer.concat(chunks).toString('utf8')
}

function send(response: ServerResponse, { status = 200, type = 'text/html; charset=utf-8', body = '' }: Answer): void {
	response.writeHead(status, { ...SAFE_HEADERS, 'content-type': type }).end(body)
}
