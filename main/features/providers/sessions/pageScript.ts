/** What every function that runs in a site's page can use. */
export interface PageTools {
	/** Sends the events of a real click. Sites also listen to pointer events, which `element.click()` doesn't send. */
	click(element: Element): void
	/** The text in one line, without spaces around it. */
	norm(text: string | null | undefined): string
	/** The element's visible text, in one line. */
	seen(element: HTMLElement | null | undefined): string
	/** The page's visible text, in one line. Links and side bars are left out, because they name other chats. */
	saidHere(): string
	sleep(ms: number): Promise<void>
	/** What a field or an editor holds. */
	writtenIn(editor: HTMLElement | null | undefined): string
	/** The innermost element that contains the text; the last one if there are several. Text in editors doesn't count. */
	holderOf(words: string): Element | undefined
	/** Makes the browser load every picture, also those that are out of view. */
	revealPictures(): void
	/** All pictures of the page, in its order. */
	pictures(): HTMLImageElement[]
	/** All text areas and editors of the page. */
	editors(): HTMLElement[]
	/** The addresses of what the players play, in the page's order. `selector` finds the players. */
	mediaOf(selector: string): string[]
	/** Is the text the value plus a short addition? "1:1 方形" is that for "1:1", but "16:9" isn't for "16". */
	isDecorated(text: string, value: string): boolean
	/** Opens a control, such as a menu, and picks a value there. */
	choose(value: string, choice: Choice): Promise<Chosen>
}

/** How to find a control and a value in it. These are functions, because sites keep replacing their elements. */
export interface Choice {
	/** The element that opens the values when it is clicked. */
	control(): Element | undefined
	/** The element to click for the wanted value, once the control is open. */
	option(): Element | undefined
	/** The values that the control shows as chosen, each as a whole. "2.0 Fast" is another value than "2.0". */
	shows(): readonly string[]
}

/**
 * `set`: the value was chosen now. `there`: it was chosen before. `missing`: there is no such control. `absent`: the
 * control has no such value. `unchanged`: the click had no effect.
 */
export type Chosen = 'set' | 'there' | 'missing' | 'absent' | 'unchanged'

/** Adds the helpers for one site to those for all sites. */
export type SiteTools<Tools> = (base: PageTools) => Tools

/**
 * A function that runs in a site's page. Only its source text is sent there, so it can use its arguments and the site's
 * tools, but no imports or variables from outside.
 */
export type PageFunction<Tools, Args extends unknown[], Result> = (tools: Tools, ...args: Args) => Result

const baseTools = (): PageTools => {
	// Removes all white space, because sites wrap lines in their own way.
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
					// Checks for a moment, because some lists show the choice only until they close, which they soon do.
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

/** Writes the value as JSON, so that no quote or line break in it can end the script. */
const quoteForPage = (value: unknown): string => JSON.stringify(value) ?? 'undefined'

export const scriptOf = <Tools, Args extends unknown[]>(
	siteTools: SiteTools<Tools>,
	run: PageFunction<Tools, Args, unknown>,
	...args: Args
): string => `(${run})((${siteTools})((${baseTools})()), ${args.map(quoteForPage).join(', ')})`
