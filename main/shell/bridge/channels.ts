import {
	decodeFrame,
	encodeFrame,
	type Farewell,
	joinPieces,
	type PageFrame,
	type ShellFrame,
	sendFrame,
} from '../wire'
import type { SchemeServer } from './servedAddress'

export type Direction = 'invoke' | 'send' | 'sendSync' | 'event'
export type ChannelAllowlist = Record<Direction, readonly string[]>

export interface BridgeConfig {
	globalName: string
	/** The title of the window. All windows load the same HTML file, so its own title is no use. */
	title: string
	origin: string
	ticket: string
	farewellBinding: string
	schemeServer: SchemeServer
	allowlist: ChannelAllowlist
	/** The app's keyboard shortcuts and their commands, such as `{ 'Ctrl+Q': 'quit' }`. */
	accelerators: Record<string, string>
	/** Plain data for the pages. Each entry becomes a member of the object that `globalName` names. */
	facts: Record<string, unknown>
}

/** A page that still runs this long after `beforeunload` counts as staying open. */
const STAYS_AFTER_MS = 1_000

type Listener = (event: unknown, payload: unknown) => void
// Applies `Omit` to each member of the union. `Omit` alone would keep only the common fields.
type Unnumbered = PageFrame extends infer Frame ? (Frame extends PageFrame ? Omit<Frame, 'n'> : never) : never

interface Waiting {
	resolve(value: unknown): void
	reject(error: Error): void
}

export function createChannels(config: BridgeConfig, farewell: (text: string) => void) {
	const documentId = crypto.randomUUID()
	const listeners = new Map<string, Set<Listener>>()
	const waiting = new Map<number, Waiting>()
	/** Frames that the shell has not confirmed: they go out once more when the page closes. */
	let unseen: { n: number; data: string | Uint8Array<ArrayBuffer> }[] = []
	let count = 0
	let leaving = false

	const address = new URL(
		`/shell-channel?${new URLSearchParams({ ticket: config.ticket, documentId, url: location.href })}`,
		config.origin,
	)
	address.protocol = 'ws:'
	const socket = new WebSocket(address)
	socket.binaryType = 'arraybuffer'
	socket.onopen = () => {
		for (const { data } of unseen) sendFrame(socket, data)
	}
	const join = joinPieces()
	socket.onmessage = ({ data }) => {
		const whole = typeof data === 'string' ? join(data) : new Uint8Array(data)
		if (whole !== undefined) receive(decodeFrame<ShellFrame>(whole))
	}
	socket.onclose = () => {
		for (const { reject } of waiting.values()) reject(new Error('The connection to the app has ended'))
		waiting.clear()
	}

	const sayFarewell = (frames: { data: string | Uint8Array }[]) => {
		const message: Farewell = {
			ticket: config.ticket,
			documentId,
			url: location.href,
			frames: frames.map(({ data }) => (typeof data === 'string' ? { text: data } : { base64: toBase64(data) })),
		}
		farewell(JSON.stringify(message))
	}
	// Runs before the page's own listeners, so that the messages they send go through `farewell`. The socket may no
	// longer deliver them.
	addEventListener(
		'pagehide',
		(event) => {
			if (leaving) {
				event.stopImmediatePropagation() // the page's own listeners already ran at `beforeunload`
				return
			}
			leaving = true
			if (unseen.length > 0) sayFarewell(unseen)
		},
		{ capture: true },
	)
	// The browser ends a page half a second after `pagehide`, even if it is still serialising a large board. During
	// `beforeunload` it waits longer, so the page gets its `pagehide` event already then.
	addEventListener('beforeunload', () => {
		dispatchEvent(new PageTransitionEvent('pagehide'))
		// The app may have kept the page open.
		setTimeout(() => (leaving = false), STAYS_AFTER_MS)
	})

	const post = (frame: Unnumbered) => {
		const n = ++count
		const data = encodeFrame({ ...frame, n })
		if (leaving) {
			sayFarewell([{ data }])
			return
		}
		unseen.push({ n, data })
		if (socket.readyState === WebSocket.OPEN) sendFrame(socket, data)
	}

	const receive = (frame: ShellFrame) => {
		if (frame.kind === 'event') {
			for (const listener of [...(listeners.get(frame.channel) ?? [])])
				listener({ channel: frame.channel }, frame.payload)
			return
		}
		unseen = unseen.filter(({ n }) => n > frame.seen)
		if (frame.kind === 'seen') return
		const call = waiting.get(frame.id)
		waiting.delete(frame.id)
		if (frame.kind === 'reply') call?.resolve(frame.value)
		else call?.reject(Object.assign(new Error(frame.error.message), frame.error))
	}

	const request = (channel: string, ...values: unknown[]): Promise<unknown> =>
		new Promise((resolve, reject) => {
			if (socket.readyState > WebSocket.OPEN && !leaving) {
				reject(new Error('The connection to the app has ended'))
				return
			}
			const id = count + 1
			waiting.set(id, { resolve, reject })
			post({ kind: 'invoke', id, channel, values })
		})

	const allowed = Object.fromEntries(
		Object.entries(config.allowlist).map(([direction, channels]) => [direction, new Set(channels)]),
	) as Record<Direction, Set<string>>
	const guard = (direction: Direction, channel: string) => {
		if (!allowed[direction].has(channel)) throw new Error(`Pages may not use the channel "${channel}" this way`)
	}
	const on = (channel: string, listener: Listener) => {
		guard('event', channel)
		listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener))
	}
	const off = (channel: string, listener: Listener) => {
		guard('event', channel)
		listeners.get(channel)?.delete(listener)
	}
	const facade = {
		on,
		off,
		addListener: on,
		removeListener: off,
		send: (channel: string, ...values: unknown[]) => {
			guard('send', channel)
			post({ kind: 'send', channel, values })
		},
		sendSync: (channel: string) => {
			guard('sendSync', channel)
			throw new Error(`Nothing answers "${channel}" at once: invoke it`)
		},
		invoke: async (channel: string, ...values: unknown[]) => {
			guard('invoke', channel)
			return await request(channel, ...values)
		},
	}
	return { facade, request }
}

function toBase64(bytes: Uint8Array): string {
	let text = ''
	for (let at = 0; at < bytes.length; at += 32_768) text += String.fromCharCode(...bytes.subarray(at, at + 32_768))
	return btoa(text)
}
