import type { PageTools } from '../../sessions/pageScript'
import type { SitePage } from '../../sessions/pageTasks'
import { checkChosen } from '../checkChosen'
import type { PhraseCounts, PhraseGroups } from '../phrases'
import type { ComposerTools } from '../sendOrder'

/** What functions that run in Doubao's chat page can use. */
export interface DoubaoTools extends ComposerTools {
	sendButton(): HTMLButtonElement | null | undefined
	/** The first button whose text begins with one of these. */
	control(beginnings: string[]): HTMLElement | undefined
	/** How often the page contains the phrases of each group. Titles of chats and texts in editors don't count. */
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
		// The id in the page's first link to a chat. The id 0 only stands for a new chat, so it doesn't count.
		newestEntry: () => {
			const address = document.querySelector('a[href*="/chat/"]')?.getAttribute('href') ?? ''
			const id = /\/chat\/(\d+)/.exec(address)?.[1]
			return id === '0' ? undefined : id
		},
		// A new chat has no messages, so the rest of the page is read. For example, the site may ask there for a captcha.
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

/** How often the page contains the phrases of each group. */
export const countPhrases = <Groups extends PhraseGroups>(
	page: DoubaoPage,
	groups: Groups,
): Promise<PhraseCounts<Groups>> =>
	page.run(({ countPhrases }, groups) => countPhrases(groups), groups) as Promise<PhraseCounts<Groups>>

/** Sends what is written. If the site asks for a confirmation first, that is given. */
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

/** Opens one of the tools under the composer. Returns `true` once the tool's own control is shown. */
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

/** Chooses an option of a menu. Returns `false` if there is no such menu. */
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
			// The control may show a shorter name than the option had, so any change of its text counts.
			return chosen === 'unchanged' && shown() !== before ? 'set' : chosen
		},
		menu,
		option,
	)
	return checkChosen(chosen, 'Doubao', menu, option)
}

/** Chooses a value in the panel that a control opens. Returns `false` if there is no such control. */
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
	return checkChosen(chosen, 'Doubao', beginnings[0]!, option)
}
