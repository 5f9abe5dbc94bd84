import type { PageTools } from '../sessions/pageScript'
import type { SitePage } from '../sessions/pageTasks'
import type { Sending } from './siteOrder'

/** What each site's tools must offer, so that an order can be written and the site's reaction seen. */
export interface ComposerTools extends PageTools {
	/** Where orders are written. */
	composer(): HTMLElement | null | undefined
	/** A text that changes when the site opens a new chat or lists a new result. */
	newestEntry(): string | undefined
	/** The end of the page's text, in one line. */
	lastWords(): string
}

type ComposerPage = SitePage<ComposerTools>

export const lastWords = (page: ComposerPage): Promise<string> =>
	page.run(({ lastWords }) => lastWords()).catch(() => '')

/** Throws an error with the end of the page's text. */
export async function fail(page: ComposerPage, what: string): Promise<never> {
	throw new Error(`${what} (last page text: ${await lastWords(page)})`)
}

/** Waits until the site's editor is there. `name` is the site's name in messages. */
export async function untilComposer(page: ComposerPage, name: string): Promise<void> {
	if (!(await page.until(30_000, ({ composer }) => composer()))) await fail(page, `${name} composer never rendered`)
}

/** The letters and digits of a text. Editors may change the other characters, such as a "-" that begins a list. */
const essence = (text: string): string => text.replace(/[^\p{L}\p{N}]/gu, '')

export async function writePrompt(page: ComposerPage, name: string, text: string): Promise<void> {
	await untilComposer(page, name)
	await page.run(({ composer }) => composer()?.focus())
	await page.type(text)
	const written = essence(await page.run(({ writtenIn, composer }) => writtenIn(composer())))
	if (!essence(text).endsWith(written) || (!written && essence(text)))
		throw new Error(`${name} composer rejected the text`)
}

/** Reads what changes on a page when the site takes an order. */
const readTraces = ({ composer, holderOf, newestEntry, seen, writtenIn }: ComposerTools, words: string) => ({
	isEmpty: !writtenIn(composer()).trim(),
	isQuoted: holderOf(words) !== undefined,
	entry: newestEntry(),
	place: location.pathname,
	isMaking: seen(document.body).includes('正在生成'),
})

type Traces = ReturnType<typeof readTraces>

const haveChanged = (now: Traces, before: Traces): boolean =>
	Object.entries(now).some(([name, value]) => {
		const earlier = before[name as keyof Traces]
		// A value that was missing before doesn't count, because the page may just have been loading.
		return value && earlier !== undefined && value !== earlier
	})

export interface ComposedOrder {
	name: string
	text: string
	sending: Sending
	/** Sends what is written, for example with the site's button. Throws if that isn't possible. */
	press(): Promise<void>
}

const PRESSES = 3
/** The number of checks after each press, one every 300 ms. Sites need time to send pictures along. */
const LOOKS = 50

/** Writes the order and sends it. `press` is called again only if the page doesn't show that the order was taken. */
export async function sendOrder(page: ComposerPage, { name, text, sending, press }: ComposedOrder): Promise<void> {
	await writePrompt(page, name, text)
	const words = beginningOf(text)
	const before = await page.run(readTraces, words)
	const isTaken = async () => {
		// A page that no longer answers may have sent the order, so the order counts as taken.
		const now = await page.run(readTraces, words).catch(() => undefined)
		return !now || haveChanged(now, before)
	}
	await sending.begin()
	for (let presses = 0; presses < PRESSES; presses++) {
		try {
			await press()
		} catch (error) {
			if (presses === 0 && !(await isTaken())) throw error
			// The site has probably taken the order. Either the page has changed, or an earlier `press` went through and
			// another one isn't possible.
			sending.isSent = true
			return
		}
		// Set before the checks, so that an order that is interrupted now isn't sent again with another account.
		sending.isSent = true
		for (let looks = 0; looks < LOOKS; looks++) {
			if (await isTaken()) return
			await page.pause(300)
		}
		sending.isSent = false
	}
	await fail(page, `${name} never accepted the message — the composer kept its text`)
}

/** The beginning of an order, by which it is found on the page. Sites shorten long texts. */
export const beginningOf = (text: string): string => text.replace(/\s+/g, '').slice(0, 40)
