import { createServer, type IncomingHttpHeaders, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { setTimeout as sleep } from 'node:timers/promises'

export interface VendorRequest {
	method: string
	/** The path with its query. */
	path: string
	headers: IncomingHttpHeaders
	/** The parsed JSON, or the bytes if it isn't JSON. */
	// biome-ignore lint/suspicious/noExplicitAny: each vendor reads the shape that it expects, and answers when it is another
	body: any
}

export interface VendorAnswer {
	status?: number
	headers?: Record<string, string>
	/** Bytes and streams are sent as they are, and anything else as JSON. */
	body?: unknown
	afterMs?: number
	/** Breaks the connection without an answer, or in the middle of it. */
	hangUp?: boolean | 'midway'
}

/** One part of a vendor's API. Returns `undefined` for requests that belong to another part. */
export type VendorApi = (request: VendorRequest) => VendorAnswer | undefined

export type Vendor = Awaited<ReturnType<typeof startVendor>>

/**
 * Whether the request only tests a key. The app does that with the list of models, or with a film that doesn't exist.
 */
const isQuestion = ({ method, path }: VendorRequest): boolean =>
	method === 'GET' && /\/models(\?|$)|00000000-0000-4000-8000-000000000000/.test(path)

/** Starts a stand-in for a vendor. It checks requests like the real one, and tests can make it misbehave. */
export async function startVendor(...apis: VendorApi[]) {
	const requests: VendorRequest[] = []
	const questions: VendorRequest[] = []
	const prescribed: VendorAnswer[] = []
	let running = 0
	let mostAtOnce = 0

	const answerTo = (request: VendorRequest): VendorAnswer => {
		for (const api of apis) {
			const answer = api(request)
			if (answer) return answer
		}
		return { status: 404, body: { error: { message: `Nothing answers ${request.method} ${request.path}` } } }
	}

	const server = createServer(async (incoming, outgoing) => {
		const request = await readRequest(incoming).catch(() => undefined)
		// The app has given up the request.
		if (!request) return
		const isOrder = !isQuestion(request)
		;(isOrder ? requests : questions).push(request)
		const prescription = isOrder ? prescribed.shift() : undefined
		const { status = 200, headers, body, afterMs, hangUp } = prescription ?? answerTo(request)
		mostAtOnce = Math.max(mostAtOnce, ++running)
		if (afterMs) await sleep(afterMs)
		running--
		if (body instanceof Readable) {
			outgoing.writeHead(status, headers)
			// The app may close the connection.
			return void pipeline(body, outgoing).catch(() => {})
		}
		const bytes = body instanceof Uint8Array ? body : Buffer.from(JSON.stringify(body) ?? '')
		if (hangUp === true) return void incoming.socket.destroy()
		if (hangUp === 'midway') {
			outgoing.writeHead(status, { ...headers, 'content-length': String(bytes.length + 1) })
			return void outgoing.write(bytes, () => incoming.socket.destroy())
		}
		outgoing.writeHead(status, headers)
		outgoing.end(bytes)
	})
	let isCut = false
	server.on('connection', (socket) => isCut && socket.destroy())
	// Idle connections stay open. On a busy computer, closing one could break the next request.
	server.keepAliveTimeout = 0
	await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))

	return {
		url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
		requests,
		/** The requests that only test a key or ask for the models. */
		questions,
		/** The most requests that were waiting for an answer at the same time. */
		mostAtOnce: () => mostAtOnce,
		/** The next orders get these answers, one each, whatever they order. */
		answerNext: (...answers: VendorAnswer[]) => void prescribed.push(...answers),
		/** Breaks all connections and refuses new ones, until the returned function is called. */
		cutLine() {
			isCut = true
			server.closeAllConnections()
			return () => {
				isCut = false
			}
		},
		close: () => {
			server.closeAllConnections()
			server.close()
		},
	}
}

async function readRequest(incoming: IncomingMessage): Promise<VendorRequest> {
	const { method = '', url: path = '', headers } = incoming
	const bytes = await buffer(incoming)
	const isJson = headers['content-type']?.startsWith('application/json') && bytes.length > 0
	return { method, path, headers, body: isJson ? JSON.parse(bytes.toString()) : bytes }
}
