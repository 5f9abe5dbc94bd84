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
export interface FormPage {
	url: string
	text: string
}

interface Following {
	window: PublishWindow
	form: FormPage
	/** The post's title. */
	title: string
	signal: AbortSignal
	/** Called once, when the site asks the user for something. */
	onAsked(): Promise<void>
	sleep(ms: number): Promise<unknown>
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
	const { window, form, signal, onAsked, sleep } = following
	const title = withoutSpaces(following.title)
	let hasAsked = false
	let calmLooks = 0
	for (let looks = 0; looks < PATIENCE_LOOKS; looks++) {
		const text = await readText(window.page)
		if (window.isClosed()) return 'closed'
		const isNewPlace = isElsewhere(window.page.url, form.url)
		const tellsOfPost = (page: string) => SUCCESS.test(page) || (title !== '' && page.includes(title))
		if (tellsOfPost(text) && (isNewPlace || !tellsOfPost(form.text))) return 'posted'
		if (WARNINGS.some((warning) => text.includes(warning) && !form.text.includes(warning))) {
			if (!hasAsked) await onAsked()
			hasAsked = true
			calmLooks = 0
		} else if (UNFINISHED.test(text)) calmLooks = 0
		// After a question, a page at the form's address may still be the form with the unsent post, so it doesn't count as
		// calm.
		else if (!hasAsked || isNewPlace) calmLooks++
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

export const isElsewhere = (url: string, formUrl: string): boolean => placeOf(url) !== placeOf(formUrl)

/** The address without its query, because a form's query may change while it is filled in. */
function placeOf(url: string): string {
	const { origin, pathname } = new URL(url)
	return origin + pathname
}
