/*
 * Carries commands to the browser over one stream and takes replies and events from another.
 * `send` stores a promise's callbacks under a fresh number, and `receive` settles them when a
 * message with that number arrives, so replies may come in any order. Messages without a number
 * are events and go to the listeners. Once the reading stream closes or the writing one fails,
 * open commands are rejected and new ones refused.
 */
import type { Readable, Writable } from 'node:stream'

export interface CdpEvent {
	method: string
	// biome-ignore lint/suspicious/noExplicitAny: each event has its own shape, given by the protocol
	params: any
	sessionId?: string
}

interface Reply {
	resolve(result: never): void
	reject(error: Error): void
	method: string
}

/** Speaks the DevTools protocol over the browser's pipe: JSON texts, each ended by a NUL byte. */
export class CdpConnection {
	private nextId = 1
	private readonly waiting = new Map<number, Reply>()
	private readonly listeners = new Set<(event: CdpEvent) => void>()
	private readonly unfinished: Buffer[] = []
	private ended = false

	constructor(
		private readonly toBrowser: Writable,
		fromBrowser: Readable,
	) {
		fromBrowser.on('data', (chunk: Buffer) => this.read(chunk))
		fromBrowser.on('close', () => this.end())
		toBrowser.on('error', () => this.end())
	}

	send<Result = unknown>(method: string, params: object = {}, sessionId?: string): Promise<Result> {
		if (this.ended) return Promise.reject(new Error(`${method}: the browser has ended`))
		const id = this.nextId++
		return new Promise<Result>((resolve, reject) => {
			this.waiting.set(id, { resolve, reject, method })
			this.toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
		})
	}

	/** Hears the events of one session, or those of the browser itself, until the returned function is called. */
	listen(sessionId: string | undefined, listener: (event: CdpEvent) => void): () => void {
		const heard = (event: CdpEvent) => {
			// With `undefined`, this lets through just the events that carry no `sessionId`.
			if (event.sessionId === sessionId) listener(event)
		}
		this.listeners.add(heard)
		return () => this.listeners.delete(heard)
	}

	private read(chunk: Buffer): void {
		let start = 0
		for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
			this.unfinished.push(chunk.subarray(start, end))
			// `splice(0)` also empties the list for the next message. Decoding waits for the whole
			// message, because a chunk may end inside a character of several bytes. The chunks
			// `{"id":` and `7}\0` give `{"id":7}`.
			const text = Buffer.concat(this.unfinished.splice(0)).toString('utf8')
			start = end + 1
			this.receive(JSON.parse(text))
		}
		if (start < chunk.length) this.unfinished.push(chunk.subarray(start))
	}

	private receive(message: { id?: number; result?: never; error?: { message: string } } & CdpEvent): void {
		if (message.id === undefined) {
			// Goes through a copy, so a listener added during this round first hears the next
			// event.
			for (const listener of [...this.listeners]) listener(message)
			return
		}
		const reply = this.waiting.get(message.id)
		this.waiting.delete(message.id)
		if (message.error) reply?.reject(new Error(`${reply.method}: ${message.error.message}`))
		else reply?.resolve(message.result as never)
	}

	private end(): void {
		this.ended = true
		for (const reply of this.waiting.values()) reply.reject(new Error(`${reply.method}: the browser has ended`))
		this.waiting.clear()
	}
}
