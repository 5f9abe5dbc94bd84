import { createServer, type IncomingHttpHeaders, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { setTimeout as sleep } from 'node:timers/promises'

export interface VendorRequest {
	method: string
	/** With the query. */
	path: string
	headers: IncomingHttpHeaders
	/** Parsed, when it is JSON. */
	// biome-ignore lint/suspicious/noExplicitAny: each vendor reads the shape that it expects, and answers when it is another
	body: any
}

export interface VendorAnswer {
	status?: number
	headers?: Record<string, string>
	/** Bytes are sent as they are, a stream as it comes, anything else as JSON. */
	body?: unknown
	afterMs?: number
	/** The connection breaks without an answer, or in the midst of it. */
	hangUp?: boolean | 'midway'
}

/** One part of a vendor's API; undefined for what is not its business. */
export type VendorApi = (request: VendorRequest) => VendorAnswer | undefined

export type Vendor = Awaited<ReturnType<typeof startVendor>>

/** The app tries each new key: it asks for the models, or after a film that nobody has ordered. */
const isQuestion = ({ method, path }: VendorRequest): boolean =>
	method === 'GET' && /\/models(\?|$)|00000000-0000-4000-8000-000000000000/.test(path)

/** A vendor on this computer: it checks requests as the real one would, and can be told to behave badly. */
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
		// Whoever asked has given up.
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
			// Whoever asked may hang up.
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
	// On a busy machine a connection that ends by itself meets the next request.
	server.keepAliveTimeout = 0
	await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))

	return {
		url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
		requests,
		/** Those that only try a key, or ask for the models: they are no orders. */
		questions,
		/** How many requests have waited for their answers at the same time. */
		mostAtOnce: () => mostAtOnce,
		/** The next requests get these answers, one each, whatever they ask. */
		answerNext: (...answers: VendorAnswer[]) => void prescribed.push(...answers),
		/** As when the network is gone: what is on its way is lost, and nobody gets through until the answer is called. */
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
