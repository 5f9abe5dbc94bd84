/**
 * How frames travel between a page and the shell: as JSON text, or, when they hold byte arrays, as
 * four bytes with the length of a JSON head, the head, and the bytes themselves one after another.
 */

/** What a page sends. `n` counts the frames of one document, so that none is carried out twice. */
export type PageFrame =
	| { n: number; kind: 'invoke'; id: number; channel: string; values: unknown[] }
	| { n: number; kind: 'send'; channel: string; values: unknown[] }

/** What the shell sends. `seen` tells the highest `n` that has arrived. */
export type ShellFrame =
	| { kind: 'reply'; id: number; seen: number; value?: unknown }
	| { kind: 'failure'; id: number; seen: number; error: { name: string; message: string; code?: string } }
	| { kind: 'seen'; seen: number }
	| { kind: 'event'; channel: string; payload?: unknown }

/** The last frames of a closing page. They go through a DevTools binding, as the socket may no longer deliver them. */
export interface Farewell {
	ticket: string
	documentId: string
	url: string
	/** Texts as they are, byte frames as base64. */
	frames: { text?: string; base64?: string }[]
}

/** How long a piece of a text is. A browser receives a board of a megabyte three times faster in pieces. */
const PIECE_LENGTH = 65_536
/** The first character of each piece. A text that is sent whole is JSON, so it begins with a brace. */
const [MORE, LAST] = ['+', '.']

/** Sends a frame, a long text in pieces that `joinPieces` puts together again. */
export function sendFrame(
	socket: { send(data: string | Uint8Array<ArrayBuffer>): void },
	data: string | Uint8Array<ArrayBuffer>,
): void {
	if (typeof data !== 'string' || data.length <= PIECE_LENGTH) {
		socket.send(data)
		return
	}
	for (let start = 0, end: number; start < data.length; start = end) {
		end = start + PIECE_LENGTH
		// Never cuts between the two code units of one character, because the browser would replace both.
		if (isFirstHalf(data.charCodeAt(end - 1))) end++
		socket.send((end < data.length ? MORE : LAST) + data.slice(start, end))
	}
}

const isFirstHalf = (code: number) => code >= 0xd800 && code < 0xdc00

/**
 * Returns a function that takes each message of one connection. It returns a text when all its pieces have arrived, and
 * `undefined` before.
 */
export function joinPieces(): (message: string) => string | undefined {
	let pieces: string[] = []
	return (message) => {
		const [mark] = message
		if (mark !== MORE && mark !== LAST) return message
		pieces.push(message.slice(1))
		if (mark === MORE) return undefined
		const whole = pieces.join('')
		pieces = []
		return whole
	}
}

const BYTES_KEY = '\u0000bytes'

export function encodeFrame(frame: PageFrame | ShellFrame): string | Uint8Array<ArrayBuffer> {
	if (!holdsBytes(frame)) return JSON.stringify(frame)
	const parts: Uint8Array[] = []
	const withMarks = JSON.stringify(markBytes(frame, parts))
	const head = new TextEncoder().encode(JSON.stringify({ sizes: parts.map((part) => part.length), frame: withMarks }))
	const whole = new Uint8Array(4 + head.length + parts.reduce((sum, part) => sum + part.length, 0))
	new DataView(whole.buffer).setUint32(0, head.length)
	let at = 4
	for (const part of [head, ...parts]) {
		whole.set(part, at)
		at += part.length
	}
	return whole
}

export function decodeFrame<Frame extends PageFrame | ShellFrame>(data: string | Uint8Array): Frame {
	if (typeof data === 'string') return JSON.parse(data)
	const headLength = new DataView(data.buffer, data.byteOffset).getUint32(0)
	let at = 4 + headLength
	const { sizes, frame } = JSON.parse(new TextDecoder().decode(data.subarray(4, at))) as {
		sizes: number[]
		frame: string
	}
	const parts = sizes.map((size) => {
		at += size
		return data.slice(at - size, at)
	})
	return JSON.parse(frame, (_key, value) =>
		value !== null && Object.hasOwn(Object(value), BYTES_KEY) ? parts[value[BYTES_KEY]] : value,
	)
}

const asBytes = (value: unknown): Uint8Array | undefined => {
	if (value instanceof ArrayBuffer) return new Uint8Array(value)
	return ArrayBuffer.isView(value) ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength) : undefined
}

function holdsBytes(value: unknown): boolean {
	if (typeof value !== 'object' || value === null) return false
	if (asBytes(value)) return true
	if (Array.isArray(value)) return value.some(holdsBytes)
	for (const key in value) if (holdsBytes((value as Record<string, unknown>)[key])) return true
	return false
}

function markBytes(value: unknown, parts: Uint8Array[]): unknown {
	if (typeof value !== 'object' || value === null) return value
	const bytes = asBytes(value)
	if (bytes) return { [BYTES_KEY]: parts.push(bytes) - 1 }
	if (Array.isArray(value)) return value.map((item) => markBytes(item, parts))
	return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, markBytes(item, parts)]))
}
