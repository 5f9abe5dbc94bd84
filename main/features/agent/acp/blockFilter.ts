interface Tag {
	name: string
	/** The beginnings of an opening tag that wait for the next piece of text. */
	beginnings: string[]
}

/** Web pages and the like, which some agents print into what they say. */
const ARTIFACT_TAGS: Tag[] = [
	{ name: 'artifact', beginnings: ['<artifac', '<artifa', '<artif', '<arti', '<art'] },
	{ name: 'html', beginnings: ['<html', '<htm', '<ht'] },
]

/** Calls of tools that a model has written down in place of making them. */
const TOOL_CALL_TAGS: Tag[] = [
	{ name: 'tool_call', beginnings: ['<tool_cal', '<tool_ca', '<tool_c'] },
	{ name: 'function_call', beginnings: ['<function_cal', '<function_ca'] },
	{ name: 'antml:invoke', beginnings: ['<antml:invoke', '<antml:invo', '<antml:in', '<antml:'] },
]

/** More than any closing tag takes. */
const CLOSING_TAG_LENGTH = 64

interface Block {
	closing: RegExp
	/** All of it so far: it is shown after all when it never ends. */
	pieces: string[]
	/** The end of it, which may be half a closing tag. */
	tail: string
}

/** Takes blocks between certain tags out of a text that comes in pieces, cut anywhere. */
class BlockFilter {
	#held = ''
	#block?: Block

	constructor(readonly tags: Tag[]) {}

	/** Gives what can be shown by now. */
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

	/** Nothing more comes: what was held back, or a block without an end, is text like any other. */
	flush(): string {
		const left = this.#held + (this.#block?.pieces.join('') ?? '')
		this.#held = ''
		this.#block = undefined
		return left
	}

	/** What follows the block; nothing while it goes on. */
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

/** What people read of an agent's replies. */
export class ReplyFilter {
	readonly #toolCalls = new BlockFilter(TOOL_CALL_TAGS)
	readonly #artifacts = new BlockFilter(ARTIFACT_TAGS)

	feed(chunk: string): string {
		return this.#artifacts.feed(this.#toolCalls.feed(chunk))
	}

	/** The reply has ended. */
	flush(): string {
		return this.#artifacts.feed(this.#toolCalls.flush()) + this.#artifacts.flush()
	}
}
