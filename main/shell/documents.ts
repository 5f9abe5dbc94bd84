import { once } from 'node:events'
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { decodeFrame, encodeFrame, type Farewell, joinPieces, type PageFrame, type ShellFrame, sendFrame } from './wire'

/** The document that sent a frame. */
export interface Sender {
	/** 0 when no window of ours shows the document. */
	pageId: number
	url: string
	/** Aborted once the document is gone. */
	gone: AbortSignal
	push(channel: string, payload: unknown): void
}

export type InvokeHandler = (sender: Sender, ...values: unknown[]) => unknown
export type SendHandler = (sender: Sender, ...values: unknown[]) => void

type InvokeFrame = PageFrame & { kind: 'invoke' }

interface Connected {
	sender: Sender
	answer(frame: ShellFrame): void
	end(): void
	socket?: WebSocket
	seen: number
}

/** How long a closed document may still deliver its last frames. */
const FAREWELL_MS = 10_000
/** Calls longer than this are confirmed when they arrive, not with their result, so that the page can drop its copy. */
const LARGE_FRAME_BYTES = 65_536

/** Receives the messages of every open document, called frames, in the order they were sent and each only once. */
export class Documents {
	readonly invokeHandlers = new Map<string, InvokeHandler>()
	readonly sendHandlers = new Map<string, SendHandler>()
	private readonly server = new WebSocketServer({ noServer: true, maxPayload: 0, perMessageDeflate: false })
	private readonly connected = new Map<string, Connected>()
	private readonly unanswered = new Set<Promise<void>>()

	/** `pageIdOf` returns the id of the page that was given this ticket. Only that page knows the ticket. */
	constructor(private readonly pageIdOf: (ticket: string) => number | undefined) {}

	accept(request: IncomingMessage, socket: Duplex, head: Buffer): void {
		const query = new URL(request.url ?? '/', 'http://shell').searchParams
		const pageId = this.pageIdOf(query.get('ticket') ?? '')
		this.server.handleUpgrade(request, socket, head, (webSocket) => {
			// Without a valid ticket, the document isn't a page of the app, so none of its calls is carried out.
			const id = pageId ? (query.get('documentId') ?? '') : `stranger ${Math.random()}`
			const url = pageId ? (query.get('url') ?? '') : (request.headers.origin ?? '')
			const connected = this.connect(id, pageId ?? 0, url, webSocket)
			const join = joinPieces()
			webSocket.on('message', (message: Buffer, isBinary) => {
				const data = isBinary ? message : join(message.toString('utf8'))
				if (data !== undefined) this.receive(connected, data, data.length)
			})
			webSocket.on('error', () => {})
			webSocket.on('close', () => this.hasGone(id, connected))
		})
	}

	/**
	 * Takes the last frames of a closing page, which don't come through its socket. Frames that have already arrived are
	 * skipped.
	 */
	hearFarewell(text: string): void {
		const farewell = JSON.parse(text) as Farewell
		const pageId = this.pageIdOf(farewell.ticket)
		if (!pageId) return
		const { documentId, url } = farewell
		let connected = this.connected.get(documentId)
		if (!connected) {
			// The page closes before its socket was connected, so no `close` event will follow.
			connected = this.connect(documentId, pageId, url, undefined)
			this.hasGone(documentId, connected)
		}
		for (const frame of farewell.frames) {
			const data = frame.text ?? Buffer.from(frame.base64 ?? '', 'base64')
			this.receive(connected, data, data.length)
		}
	}

	private hasGone(documentId: string, connected: Connected): void {
		connected.end()
		setTimeout(() => this.connected.delete(documentId), FAREWELL_MS).unref()
	}

	/** Sends an event to every document of these pages. */
	push(pageIds: number[], channel: string, payload: unknown): void {
		const data = encodeFrame({ kind: 'event', channel, payload })
		for (const pageId of pageIds) {
			for (const { sender, socket } of this.connected.values()) {
				if (sender.pageId === pageId && socket) sendFrame(socket, data)
			}
		}
	}

	/** Resolves once the sockets of all open documents have closed, and everything sent through them has arrived. */
	async allGone(): Promise<void> {
		await Promise.all(Array.from(this.server.clients, (socket) => once(socket, 'close')))
	}

	/** Resolves once every call that has arrived is carried out, also when its page is gone. */
	async allAnswered(): Promise<void> {
		await Promise.all(this.unanswered)
	}

	private connect(id: string, pageId: number, url: string, socket: WebSocket | undefined): Connected {
		const gone = new AbortController()
		const answer = (frame: ShellFrame) => {
			if (socket) sendFrame(socket, encodeFrame(frame))
		}
		const push = (channel: string, payload: unknown) => answer({ kind: 'event', channel, payload })
		const sender: Sender = { pageId, url, gone: gone.signal, push }
		const connected: Connected = { sender, answer, socket, seen: 0, end: () => gone.abort() }
		this.connected.set(id, connected)
		return connected
	}

	private receive(connected: Connected, data: string | Uint8Array, size: number): void {
		const frame = readFrame(data)
		if (!frame || frame.n <= connected.seen) return
		connected.seen = frame.n
		if (frame.kind === 'send' || size > LARGE_FRAME_BYTES) connected.answer({ kind: 'seen', seen: frame.n })
		if (frame.kind === 'send') {
			this.sendHandlers.get(frame.channel)?.(connected.sender, ...frame.values)
			return
		}
		const answered = this.answer(connected, frame)
		this.unanswered.add(answered)
		void answered.finally(() => this.unanswered.delete(answered))
	}

	private async answer(connected: Connected, frame: InvokeFrame): Promise<void> {
		const { id } = frame
		try {
			const value = await this.carryOut(connected.sender, frame)
			connected.answer({ kind: 'reply', id, seen: connected.seen, value })
		} catch (error) {
			connected.answer({ kind: 'failure', id, seen: connected.seen, error: plainError(error) })
		}
	}

	private async carryOut(sender: Sender, frame: InvokeFrame): Promise<unknown> {
		const handler = this.invokeHandlers.get(frame.channel)
		if (!handler) throw new Error(`Nothing answers "${frame.channel}"`)
		return await handler(sender, ...frame.values)
	}
}

/** `undefined` for data that isn't a frame. */
function readFrame(data: string | Uint8Array): PageFrame | undefined {
	try {
		const frame = decodeFrame<PageFrame>(data)
		return typeof frame.n === 'number' && Array.isArray(frame.values) ? frame : undefined
	} catch {
		return undefined
	}
}

/** The part of an error that pages receive. Errors without `toJSON` only send their name and message. */
function plainError(error: unknown): { name: string; message: string; code?: string } {
	if (error instanceof Error && 'toJSON' in error)
		return (error as unknown as { toJSON(): { name: string; message: string } }).toJSON()
	return error instanceof Error
		? { name: error.name, message: error.message }
		: { name: 'Error', message: String(error) }
}
