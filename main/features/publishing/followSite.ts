import { unlessAborted } from '../../core/unlessAborted'
import type { PublishWindow } from './windows'

/** Texts of a site that refuses a post or asks for something first: verify, certify, abnormal, failed, retry. */
const WARNINGS = ['验证', '认证', '异常', '失败', '重试']
/** "成功" means success, but "成功后" means "once that has succeeded", so it doesn't count. */
const SUCCESS = /成功(?!后)/

/** The site says that it is still loading or submitting. */
const UNFINISHED = /(加载|提交)中|正在(加载|提交)/

const LOOK_EVERY_MS = 1_000
/** How many checks in a row must find neither the post nor a question, because a site may show its question late. */
const CALM_LOOKS = 5
const PATIENCE_LOOKS = 300

/** The page with the filled-in form, right before the post was sent. */
interface FormPage {
	url: string
	text: string
}

export interface Following {
	window: PublishWindow
	form: FormPage
	/** The post's title. */
	title: string
	signal: AbortSignal
	/** Called when the site asks the user for something. */
	onAsked(): Promise<void>
	sleep(ms: number): Promise<unknown>
}

/** What the site shows after the click: the post, a question to the user, that it is still at work, or none of these. */
function readSite(text: string, following: Following) {
	const { form } = following
	const name = withoutSpaces(following.title)
	const tellsOfPost = (page: string) => SUCCESS.test(page) || (name !== '' && page.includes(name))
	if (tellsOfPost(text) && (!isAtForm(following) || !tellsOfPost(form.text))) return 'post'
	if (WARNINGS.some((warning) => text.includes(warning) && !form.text.includes(warning))) return 'question'
	return UNFINISHED.test(text) ? 'work' : undefined
}

/**
 * Calls `onAsked` as soon as the site lays a question over its form after the click. Ends then, or once `isOver` returns
 * true. Until then the adapter's function waits for the site to leave the form.
 */
export async function watchForm(following: Following, isOver: () => boolean): Promise<void> {
	const { window, signal, onAsked, sleep } = following
	while (!isOver()) {
		const text = await readText(window.page)
		if (!isOver() && readSite(text, following) === 'question') return await onAsked()
		await unlessAborted(signal, sleep(LOOK_EVERY_MS))
	}
}

/**
 * Watches what the site shows after the click, and resolves once that has come to an end:
 * - `posted`: the site says so, or lists the post.
 * - `quiet`: the page that is there now says nothing new of the post, and asks for nothing.
 * - `asked`: the user has not answered the site's question in time.
 * - `loading`: the site has gone on saying that it is loading or submitting.
 * - `closed`: the window was closed before that was clear.
 */
export async function followSite(following: Following): Promise<'posted' | 'quiet' | 'asked' | 'loading' | 'closed'> {
	const { window, signal, onAsked, sleep } = following
	let hasAsked = false
	let calmLooks = 0
	for (let looks = 0; looks < PATIENCE_LOOKS; looks++) {
		const text = await readText(window.page)
		if (window.isClosed()) return 'closed'
		const shown = readSite(text, following)
		if (shown === 'post') return 'posted'
		if (shown === 'question') {
			if (!hasAsked) await onAsked()
			hasAsked = true
		}
		if (shown) calmLooks = 0
		// After a question, a page at the form's address may still be the form with the unsent post, so it doesn't count as
		// calm.
		else if (!hasAsked || !isAtForm(following)) calmLooks++
		if (calmLooks === CALM_LOOKS) return 'quiet'
		await unlessAborted(signal, sleep(LOOK_EVERY_MS))
	}
	return hasAsked ? 'asked' : 'loading'
}

export async function readForm(page: PublishWindow['page']): Promise<FormPage> {
	return { url: page.url, text: await readText(page) }
}

const withoutSpaces = (text: string): string => text.replace(/\s+/g, '')

/** The page's text without spaces. Empty while the page is changing, because it can't be read then. */
async function readText(page: PublishWindow['page']): Promise<string> {
	try {
		return withoutSpaces(await page.run("globalThis.document?.body?.innerText ?? ''", 10_000))
	} catch {
		return ''
	}
}

export const isAtForm = ({ window, form }: Following): boolean => placeOf(window.page.url) === placeOf(form.url)

/** The address without its query, because a form's query may change while it is filled in. */
function placeOf(url: string): string {
	const { origin, pathname } = new URL(url)
	return origin + pathname
}
