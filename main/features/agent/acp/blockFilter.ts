interface Tag {
	name: string
	/**
	 * Some first parts of the opening tag. If a text ends with one of them, `#holdBack` keeps that part back until the
	 * next piece arrives, but only if other characters come before it.
	 */
	beginnings: string[]
}

/** The tags around web pages and other files that some agents print into their replies. */
const ARTIFACT_TAGS: Tag[] = [
	{ name: 'artifact', beginnings: ['<artifac', '<artifa', '<artif', '<arti', '<art'] },
	{ name: 'html', beginnings: ['<html', '<htm', '<ht'] },
]

/** The tags around tool calls that a model writes as text instead of making them. */
const TOOL_CALL_TAGS: Tag[] = [
	{ name: 'tool_call', beginnings: ['<tool_cal', '<tool_ca', '<tool_c'] },
	{ name: 'function_call', beginnings: ['<function_cal', '<function_ca'] },
	{ name: 'antml:invoke', beginnings: ['<antml:invoke', '<antml:invo', '<antml:in', '<antml:'] },
]

/** How many characters are searched again with the next piece, because a closing tag may arrive in parts. */
const CLOSING_TAG_LENGTH = 64

interface Block {
	closing: RegExp
	/** The text of the block so far. If the block never ends, its text is shown after all. */
	pieces: string[]
	/** The end of the text so far, which may contain the first part of the closing tag. */
	tail: string
}

/** Removes the blocks between certain tags from a text that arrives in pieces. */
class BlockFilter {
	#held = ''
	#block?: Block

	constructor(readonly tags: Tag[]) {}

	/** Returns the text that can be shown already. */
	feed(chunk: string): string {
		let text = this.#held + chunk
		let shown = ''
		this.#held = ''
		while (text) {
			if (this.#block) {
				text = this.#skip(this.#block, text)
				continue
			}
			const opening = this.#findOpening(text)
			if (!opening) return shown + this.#holdBack(text)
			shown += text.slice(0, opening.index)
			text = text.slice(opening.index + opening.tag.length)
			this.#block = { closing: new RegExp(`</${opening.name}\\s*>`, 'i'), pieces: [opening.tag], tail: '' }
		}
		return shown
	}

	/** Call it at the end of the text. Returns what was held back, including a block without a closing tag. */
	flush(): string {
		const left = this.#held + (this.#block?.pieces.join('') ?? '')
		this.#held = ''
		this.#block = undefined
		return left
	}

	/** Returns the text after the block; empty if the block hasn't ended yet. */
	#skip(block: Block, text: string): string {
		const searched = block.tail + text
		const end = block.closing.exec(searched)
		if (end) {
			this.#block = undefined
			return searched.slice(end.index + end[0].length)
		}
		block.pieces.push(text)
		block.tail = searched.slice(-CLOSING_TAG_LENGTH)
		return ''
	}

	#findOpening(text: string): { name: string; tag: string; index: number } | undefined {
		const found = this.tags.flatMap(({ name }) => {
			const match = new RegExp(`<${name}(?!\\w)[^>]*>`, 'i').exec(text)
			return match ? [{ name, tag: match[0], index: match.index }] : []
		})
		return found.sort((a, b) => a.index - b.index)[0]
	}

	#holdBack(text: string): string {
		const end = text.toLowerCase()
		const held = this.tags
			.flatMap(({ beginnings }) => beginnings)
			.find((beginning) => end.length > beginning.length && end.endsWith(beginning))
		if (!held) return text
		this.#held = text.slice(-held.length)
		return text.slice(0, -held.length)
	}
}

/** Removes tool calls and web pages that an agent has printed into its replies. */
export class ReplyFilter {
	readonly #toolCalls = new BlockFilter(TOOL_CALL_TAGS)
	readonly #artifacts = new BlockFilter(ARTIFACT_TAGS)

	feed(chunk: string): string {
		return this.#artifacts.feed(this.#toolCalls.feed(chunk))
	}

	/** Call it at the end of the reply. Returns the text that was held back. */
	flush(): string {
		return this.#artifacts.feed(this.#toolCalls.flush()) + this.#artifacts.flush()
	}
}
