/*
 * Relays what a page asks for to the development server and the replies back. Plain requests
 * become a second HTTP request with both bodies streamed, while a socket gets a raw TCP connection
 * on which the upgrade request is written out again. Neither way hands on the page's cookies.
 */
import { type IncomingMessage, request as requestFrom, type ServerResponse } from 'node:http'
import { connect } from 'node:net'
import type { Duplex } from 'node:stream'

/** Takes a page's file from the development server. */
export function passOn(devServer: string, request: IncomingMessage, response: ServerResponse): void {
	// Without `host`, Node fills in the development server's own from the URL.
	const { host: _, cookie: __, ...headers } = request.headers
	const forward = requestFrom(new URL(request.url ?? '/', devServer), { method: request.method, headers }, (answer) => {
		response.writeHead(answer.statusCode ?? 502, answer.headers)
		answer.pipe(response)
	})
	forward.on('error', () => response.writeHead(502).end())
	request.pipe(forward)
}

/** Joins a page's socket with the development server, which tells it of changed files. */
export function passSocketOn(devServer: string, request: IncomingMessage, socket: Duplex, head: Buffer): void {
	const { hostname, port, host } = new URL(devServer)
	const headers = Object.entries({ ...request.headers, host, origin: devServer, cookie: '' })
	const forward = connect(Number(port), hostname, () => {
		forward.write(
			`GET ${request.url} HTTP/1.1\r\n${headers.map(([name, value]) => `${name}: ${value}\r\n`).join('')}\r\n`,
		)
		// `head` holds bytes that came right behind the upgrade request, so they must go out
		// before the piped ones.
		forward.write(head)
		forward.pipe(socket).pipe(forward)
	})
	forward.on('error', () => socket.destroy())
	socket.on('error', () => forward.destroy())
}
