import { readFileSync } from 'node:fs'
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'

export interface ProxyOptions {
	/** As "name:password". Without one everybody is admitted. */
	login?: string
	/** The hosts that it admits, each with the address of the stand-in behind it. */
	sites: Record<string, string>
}

/** Whoever calls pictures.example, or a vendor at its own host, must trust this: `NODE_EXTRA_CA_CERTS`. */
export const CERTIFICATE = join(import.meta.dirname, 'example.pem')

const WANTS_LOGIN = { 'proxy-authenticate': 'Basic realm="office"' }

/** A proxy as offices have them: it tunnels encrypted connections only, and writes down every host that it is asked for. */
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
