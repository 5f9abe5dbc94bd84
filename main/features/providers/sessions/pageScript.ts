/** What every function that runs in a site's page can use. */
export interface PageTools {
	/** As the sites expect it: they listen to pointers, not to `click()`. */
	click(element: Element): void
	/** In one line. */
	norm(text: string | null | undefined): string
	/** What people can read there, in one line. */
	seen(element: HTMLElement | null | undefined): string
	/** What people can read on the page, but for its ways elsewhere: those name other chats. */
	saidHere(): string
	sleep(ms: number): Promise<void>
	/** What a field or an editor holds. */
	writtenIn(editor: HTMLElement | null | undefined): string
	/** The innermost element that holds these words, the last one of several. What is being written doesn't count. */
	holderOf(words: string): Element | undefined
	/** Has the browser load every picture, also those that nobody scrolls to. */
	revealPictures(): void
	/** All pictures of the page, in its order. */
	pictures(): HTMLImageElement[]
	/** Wherever something can be written. */
	editors(): HTMLElement[]
	/** What the players that the selector finds play, in the page's order. */
	mediaOf(selector: string): string[]
	/** Is it the value with a few words more, such as "1:1 方形"? "16:9" is no "16", and "1K" no "1". */
	isDecorated(text: string, value: string): boolean
	/** Picks a value from what a control opens. */
	choose(value: string, choice: Choice): Promise<Chosen>
}

/** Each is looked for anew again and again: sites draw them afresh. */
export interface Choice {
	/** Pressing it opens what can be chosen. */
	control(): Element | undefined
	/** What stands for the value there. */
	option(): Element | undefined
	/** The values that the control shows, each as a whole: "2.0 Fast" is another one than "2.0". */
	shows(): readonly string[]
}

/** The value is `set` now, or was `there` before. Else there is no such control, no such option, or pressing that has changed nothing. */
export type Chosen = 'set' | 'there' | 'missing' | 'absent' | 'unchanged'

/** Makes what the functions for one site share. */
export type SiteTools<Tools> = (base: PageTools) => Tools

/**
 * Runs in a site's page. Only its text goes there: it can use its arguments and the site's tools, and nothing that stands
 * around it here.
 */
export type PageFunction<Tools, Args extends unknown[], Result> = (tools: Tools, ...args: Args) => Result

const baseTools = (): PageTools => {
	// Sites break lines as they like.
	const squeeze = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, '')
	const norm = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, ' ').trim()
	// biome-ignore lint/performance/useDomNodeTextContent: hidden parts say nothing, and breaks part words
	const seen = (element: HTMLElement | null | undefined) => norm(element?.innerText)
	const pictures = () => [...document.images]
	const editors = () =>
		[...document.querySelectorAll<HTMLElement>('textarea, [contenteditable]')].filter(
			(editor) => editor.contentEditable !== 'false' && !editor.parentElement?.isContentEditable,
		)
	const click = (element: Element) => {
		const { x, y, width, height } = element.getBoundingClientRect()
		const place = { clientX: x + width / 2, clientY: y + height / 2 }
		for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'])
			element.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, view: window, ...place }))
	}
	const sleep = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
	return {
		click,
		norm,
		seen,
		saidHere: () => {
			const ways = [...document.querySelectorAll<HTMLElement>('aside, nav, a[href]')]
			const outermost = ways.filter((way) => !way.parentElement?.closest('aside, nav, a[href]'))
			return norm(outermost.reduce((text, way) => text.replace(seen(way), () => ''), seen(document.body)))
		},
		sleep,
		writtenIn: (editor) => (editor instanceof HTMLTextAreaElement ? editor.value : seen(editor)),
		holderOf: (words) => {
			const sought = squeeze(words)
			const count = (element: Element) => squeeze(element.textContent).split(sought).length - 1
			const unread = [...editors(), ...document.querySelectorAll('script, style')]
			const holds = (element: Element) => {
				const within = unread.filter((other) => element.contains(other))
				return count(element) > within.reduce((sum, other) => sum + count(other), 0)
			}
			let holder: Element | undefined
			for (let next = [...document.body.children].findLast(holds); next; ) {
				holder = next
				next = [...next.children].findLast(holds)
			}
			return holder
		},
		revealPictures: () => {
			for (const picture of pictures()) {
				picture.loading = 'eager'
				picture.scrollIntoView({ block: 'center' })
			}
		},
		pictures,
		editors,
		mediaOf: (selector) => {
			const players = [...document.querySelectorAll<HTMLMediaElement>(selector)]
			const addresses = players.flatMap((player) => [
				player.src ?? player.getAttribute('src'),
				player.currentSrc,
				player.dataset.src,
			])
			return [...new Set(addresses)].filter((url): url is string => url?.startsWith('http') === true)
		},
		isDecorated: (text, value) =>
			text.startsWith(value) && text.length <= value.length + 10 && !/^\s*[\w:.]/.test(text.slice(value.length)),
		choose: async (value, { control, option, shows }) => {
			if (!control()) return 'missing'
			if (shows().includes(value)) return 'there'
			for (let opening = 0; opening < 3; opening++) {
				const closed = control()
				if (closed) click(closed)
				for (let look = 0; look < 12; look++) {
					await sleep(400)
					const found = option()
					if (!found) continue
					click(found)
					// Some lists close by themselves soon, and nothing else shows what was chosen there.
					let isSet = false
					for (let glance = 0; glance < 7; glance++) {
						await sleep(100)
						isSet ||= shows().includes(value)
					}
					return isSet ? 'set' : 'unchanged'
				}
			}
			return 'absent'
		},
	}
}

/** As JSON: no quote or line break in it can end the script. */
const quoteForPage = (value: unknown): string => JSON.stringify(value) ?? 'undefined'

export const scriptOf = <Tools, Args extends unknown[]>(
	siteTools: SiteTools<Tools>,
	run: PageFunction<Tools, Args, unknown>,
	...args: Args
): string => `(${run})((${siteTools})((${baseTools})()), ${args.map(quoteForPage).join(', ')})`
