import type { PageTools } from '../sessions/pageScript'
import type { SitePage } from '../sessions/pageTasks'
import type { Sending } from './siteOrder'

/** What a site's tools must tell, to write an order and to see it taken. */
export interface ComposerTools extends PageTools {
	/** Where orders are written. */
	composer(): HTMLElement | null | undefined
	/** Changes when the site lists something new. */
	newestEntry(): string | undefined
	/** The end of what the site says, in one line. */
	lastWords(): string
}

type ComposerPage = SitePage<ComposerTools>

export const lastWords = (page: ComposerPage): Promise<string> =>
	page.run(({ lastWords }) => lastWords()).catch(() => '')

/** Fails with what the site said last. */
export async function fail(page: ComposerPage, what: string): Promise<never> {
	throw new Error(`${what} (last page text: ${await lastWords(page)})`)
}

/** `name` is the site's in messages. */
export async function untilComposer(page: ComposerPage, name: string): Promise<void> {
	if (!(await page.until(30_000, ({ composer }) => composer()))) await fail(page, `${name} composer never rendered`)
}

/** Letters and digits: editors turn some signs into others, and a mark at the beginning into a list. */
const essence = (text: string): string => text.replace(/[^\p{L}\p{N}]/gu, '')

export async function writePrompt(page: ComposerPage, name: string, text: string): Promise<void> {
	await untilComposer(page, name)
	await page.run(({ composer }) => composer()?.focus())
	await page.type(text)
	const written = essence(await page.run(({ writtenIn, composer }) => writtenIn(composer())))
	if (!essence(text).endsWith(written) || (!written && essence(text)))
		throw new Error(`${name} composer rejected the text`)
}

/** What changes on a page that has taken an order. */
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
		// What wasn't there may just have been loading.
		return value && earlier !== undefined && value !== earlier
	})

export interface Order {
	name: string
	text: string
	sending: Sending
	/** Presses what sends it; fails when there is nothing to press. */
	press(): Promise<void>
}

const PRESSES = 3
/** Three in a second: a site has as long as it takes to send a picture along. */
const LOOKS = 50

/** Writes the order and sends it. It presses again only while nothing tells that the site has taken it. */
export async function sendOrder(page: ComposerPage, { name, text, sending, press }: Order): Promise<void> {
	await writePrompt(page, name, text)
	const words = beginningOf(text)
	const before = await page.run(readTraces, words)
	const isTaken = async () => {
		// A page that is gone may have taken the order along.
		const now = await page.run(readTraces, words).catch(() => undefined)
		return !now || haveChanged(now, before)
	}
	await sending.begin()
	for (let presses = 0; presses < PRESSES; presses++) {
		try {
			await press()
		} catch (error) {
			if (presses === 0 && !(await isTaken())) throw error
			// What could be pressed before and can't any more is at work.
			sending.isSent = true
			return
		}
		// Whoever ends this now must not send it again elsewhere.
		sending.isSent = true
		for (let looks = 0; looks < LOOKS; looks++) {
			if (await isTaken()) return
			await page.pause(300)
		}
		sending.isSent = false
	}
	await fail(page, `${name} never accepted the message — the composer kept its text`)
}

/** Enough of an order to know it again on the page: sites shorten long ones. */
export const beginningOf = (text: string): string => text.replace(/\s+/g, '').slice(0, 40)
