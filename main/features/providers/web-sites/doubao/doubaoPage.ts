import type { PageTools } from '../../sessions/pageScript'
import type { SitePage } from '../../sessions/pageTasks'
import { isChosen } from '../isChosen'
import type { PhraseCounts, PhraseGroups } from '../phrases'
import type { ComposerTools } from '../sendOrder'

/** What functions in Doubao's chat page share. */
export interface DoubaoTools extends ComposerTools {
	sendButton(): HTMLButtonElement | null | undefined
	/** The first button whose words begin with one of these. */
	control(beginnings: string[]): HTMLElement | undefined
	/** How often the page says what each list holds. Titles of chats don't count, nor what is being written. */
	countPhrases(groups: PhraseGroups): Record<string, number>
}

export const doubaoTools = (base: PageTools): DoubaoTools => {
	const { seen, editors } = base
	const messages = () => document.querySelector<HTMLElement>('[data-testid="message-list"]') ?? document.body
	return {
		...base,
		composer: () => document.querySelector<HTMLElement>('div.tiptap.ProseMirror'),
		sendButton: () => document.querySelector('svg[class*="send-msg-btn-text"]')?.closest('button'),
		control: (beginnings) =>
			[...document.querySelectorAll('button')].find((button) =>
				beginnings.some((beginning) => seen(button).startsWith(beginning)),
			),
		// The first conversation that the page links to; that of a new chat is none.
		newestEntry: () => {
			const address = document.querySelector('a[href*="/chat/"]')?.getAttribute('href') ?? ''
			const id = /\/chat\/(\d+)/.exec(address)?.[1]
			return id === '0' ? undefined : id
		},
		// In a new chat, what else it shows: that it wants to be sure of a person, say.
		lastWords: () =>
			(seen(document.querySelector<HTMLElement>('[data-testid="message-list"]')) || base.saidHere()).slice(-400),
		countPhrases: (groups) => {
			const links = [...document.querySelectorAll<HTMLElement>('a[href*="/chat/"]')]
			const titles = new Set(links.map(seen))
			const headings = [...document.querySelectorAll<HTMLElement>(':not(:has(*))')].filter(
				(leaf) => titles.has(seen(leaf)) && !leaf.closest('a[href*="/chat/"]') && !messages().contains(leaf),
			)
			const count = (text: string, phrases: readonly string[]) =>
				phrases.reduce((sum, phrase) => sum + text.split(phrase).length - 1, 0)
			const counts = Object.entries(groups).map(([group, phrases]) => [
				group,
				[...links, ...headings, ...editors()].reduce(
					(sum, title) => sum - count(seen(title), phrases),
					count(seen(document.body), phrases),
				),
			])
			return Object.fromEntries(counts)
		},
	}
}

export type DoubaoPage = SitePage<DoubaoTools>

export const conversationIdFromUrl = (url: string): string | undefined => {
	const id = /\/chat\/(\d+)/.exec(url)?.[1]
	return id === '0' ? undefined : id
}

/** How often the page says what is listed for each meaning. */
export const countPhrases = <Groups extends PhraseGroups>(
	page: DoubaoPage,
	groups: Groups,
): Promise<PhraseCounts<Groups>> =>
	page.run(({ countPhrases }, groups) => countPhrases(groups), groups) as Promise<PhraseCounts<Groups>>

/** Sends what is written. The site may first want to know that it is meant. */
export async function pressSend(page: DoubaoPage): Promise<void> {
	await page.run(({ click, seen }) => {
		if (!seen(document.body).includes('安全确认')) return
		const confirm = [...document.querySelectorAll('button')].find((button) => seen(button) === '确认')
		if (confirm) click(confirm)
	})
	const canSend = await page.until(15_000, ({ sendButton }) => sendButton()?.disabled === false)
	if (!canSend) throw new Error('Doubao send button was not available after typing the prompt')
	await page.run(({ sendButton, click }) => click(sendButton()!))
}

/** Opens one of the tools under the composer, which shows a control of its own then. */
export async function openToolChip(page: DoubaoPage, tool: string, control: string): Promise<boolean> {
	for (let attempt = 0; attempt < 3; attempt++) {
		const isPressed = await page.run(({ click, norm }, tool) => {
			const leaves = [...document.querySelectorAll('button, div:not(:has(*))')]
			const chip = leaves.findLast((element) => norm(element.textContent) === tool)
			if (chip) click(chip)
			return chip !== undefined
		}, tool)
		if (isPressed && (await page.until(15_000, ({ control }, name) => control([name]), control))) return true
		await page.run(({ click, norm }) => {
			const leaves = [...document.querySelectorAll('button, div:not(:has(*))')]
			const newChat = leaves.findLast((element) => norm(element.textContent) === '新对话')
			if (newChat) click(newChat)
		})
		await page.until(10_000, ({ composer }) => composer())
	}
	return false
}

/** False when there is no such menu. */
export async function pickMenuOption(page: DoubaoPage, menu: string, option: string): Promise<boolean> {
	const chosen = await page.run(
		async ({ choose, control, norm, seen }, menu, option) => {
			const shown = () => norm(seen(control([menu])).slice(menu.length))
			const before = shown()
			const chosen = await choose(option, {
				control: () => control([menu]),
				option: () =>
					[...document.querySelectorAll('[role="menuitem"]')].find(
						(item) => norm(item.querySelector('span.truncate')?.textContent) === option,
					),
				shows: () => [shown()],
			})
			// What was pressed had the whole name; the control may show a shorter one.
			return chosen === 'unchanged' && shown() !== before ? 'set' : chosen
		},
		menu,
		option,
	)
	return isChosen(chosen, 'Doubao', menu, option)
}

/** For a control that shows its values, and opens to all of them. False when there is no such control. */
export async function pickSegmentedOption(page: DoubaoPage, beginnings: string[], option: string): Promise<boolean> {
	const chosen = await page.run(
		({ choose, control, norm, seen }, beginnings, option) => {
			const before = document.querySelectorAll('body > div').length
			return choose(option, {
				control: () => control(beginnings),
				option: () =>
					[...document.querySelectorAll('body > div')]
						.slice(before)
						.flatMap((panel) => [...panel.querySelectorAll('*')])
						.findLast((element) => norm(element.textContent) === option),
				shows: () => seen(control(beginnings)).match(/[\w:]+/g) ?? [],
			})
		},
		beginnings,
		option,
	)
	return isChosen(chosen, 'Doubao', beginnings[0]!, option)
}
