/** Limits for a message that is printed over several lines. A longer one is skipped. */
const JSON_LINE_MAX_LINES = 256
const JSON_LINE_MAX_CHARS = 128_000

type Receive = (value: unknown, text: string) => void

/**
 * Cuts a stream of text into JSON messages, one a line. Programs print other things in between, which are skipped, and
 * some print a message over several lines, which are put together again.
 */
export class JsonLineStream {
	/** The pieces of a line that hasn't ended yet. They are joined only at its end, because lines may be long. */
	#pieces: string[] = []
	/** The lines so far of a message that is printed over several lines. */
	#held: string[] = []

	constructor(readonly receive: Receive) {}

	feed(chunk: string): void {
		let start = 0
		for (let end = chunk.indexOf('\n'); end >= 0; end = chunk.indexOf('\n', start)) {
			this.#pieces.push(chunk.slice(start, end))
			start = end + 1
			this.#endLine()
		}
		if (start < chunk.length) this.#pieces.push(chunk.slice(start))
	}

	/** Call it at the end of the stream, because the last message may lack its line end. */
	flush(): void {
		this.#endLine()
		this.#held = []
	}

	#endLine(): void {
		const line = this.#pieces.join('').trim()
		this.#pieces = []
		if (line) this.#take(line)
	}

	#take(line: string): void {
		// If a whole message follows, the held lines are dropped, because they may be a log line with an open bracket.
		if (this.#held.length > 0 && isMessage(line)) this.#held = []
		const text = [...this.#held, line].join('\n')
		if (this.#deliver(text)) {
			this.#held = []
		} else if (this.#held.length === 0) {
			if (/^[{[]/.test(line) && isJsonStillOpen(line)) this.#held = [line]
		} else if (this.#held.length < JSON_LINE_MAX_LINES && text.length <= JSON_LINE_MAX_CHARS && isJsonStillOpen(text)) {
			this.#held.push(line)
		} else {
			this.#held = []
			this.#take(line)
		}
	}

	#deliver(text: string): boolean {
		try {
			this.receive(JSON.parse(text), text)
			return true
		} catch {
			return false
		}
	}
}

function isMessage(line: string): boolean {
	if (!line.startsWith('{') || !line.includes('"jsonrpc"')) return false
	try {
		JSON.parse(line)
		return true
	} catch {
		return false
	}
}

/** Whether a bracket or a quoted text is still open at the end. */
function isJsonStillOpen(text: string): boolean {
	let depth = 0
	let isInText = false
	for (let index = 0; index < text.length; index++) {
		const character = text[index]
		if (isInText) {
			if (character === '\\') index++
			else if (character === '"') isInText = false
		} else if (character === '"') isInText = true
		else if (character === '{' || character === '[') depth++
		else if ((character === '}' || character === ']') && --depth < 0) return false
	}
	return isInText || depth > 0
}
