import { readFileSync } from 'node:fs'
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'

export interface ProxyOptions {
	/** The name and the password, such as `name:password`. Without it the proxy asks for none. */
	login?: string
	/** The hosts that can be reached, each with the address of its stand-in. */
	sites: Record<string, string>
}

/** The certificate of the stand-ins behind the proxy. Set `NODE_EXTRA_CA_CERTS` to it for an app that calls them. */
export const CERTIFICATE = join(import.meta.dirname, 'example.pem')

const WANTS_LOGIN = { 'proxy-authenticate': 'Basic realm="office"' }

/** Starts a proxy for encrypted connections, like those of offices. `hosts` lists each host that was asked for. */
export async function startProxy({ login, sites }: ProxyOptions) {
	const hosts: string[] = []
	const admit = (host: string, { headers }: IncomingMessage): number => {
		hosts.push(host)
		if (!sites[host]) return 403
		return !login || headers['proxy-authorization'] === `Basic ${btoa(login)}` ? 200 : 407
	}
	const passOn = (host: string, incoming: IncomingMessage, outgoing: ServerResponse) => {
		const { method, headers, url = '' } = incoming
		const path = url.replace(/^http:\/\/[^/]*/, '')
		const forwarded = request(sites[host] + path, { method, headers }, (answer) => {
			outgoing.writeHead(answer.statusCode ?? 502, answer.headers)
			answer.pipe(outgoing)
		})
		forwarded.on('error', () => outgoing.destroy())
		incoming.pipe(forwarded)
	}

	const pem = readFileSync(CERTIFICATE)
	const tunnelled = createSecureServer({ key: pem, cert: pem }, (incoming, outgoing) =>
		passOn(incoming.headers.host ?? '', incoming, outgoing),
	)
	const server = createServer((incoming, outgoing) => {
		const { host } = new URL(incoming.url ?? '')
		const status = admit(host, incoming)
		if (status === 200) passOn(host, incoming, outgoing)
		else outgoing.writeHead(status, WANTS_LOGIN).end()
	})
	server.on('connect', (incoming, socket) => {
		const [host = '', port] = (incoming.url ?? '').split(':')
		const status = port === '443' ? admit(host, incoming) : 403
		socket.on('error', () => {})
		socket.write(`HTTP/1.1 ${status} -\r\n\r\n`)
		if (status === 200) tunnelled.emit('connection', socket)
		else socket.end()
	})
	await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))

	return {
		host: `127.0.0.1:${(server.address() as AddressInfo).port}`,
		hosts,
		close: () => {
			server.closeAllConnections()
			server.close()
		},
	}
}
