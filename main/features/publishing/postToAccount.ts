import {
	errorText,
	Failure,
	findReason,
	type PublishAccount,
	type PublishOutcome,
	reason,
	reasonText,
	sentenceOf,
	withDetail,
} from '#shared'
import { IpcError } from '../../core/errors'
import { unlessAborted } from '../../core/unlessAborted'
import type { CheckedAdapter } from './adapterSource'
import type { LoginState } from './login'
import type { AdapterPayload } from './payload'
import { PageFunctionError, runInPage } from './runInPage'
import type { PublishWindow } from './windows'

export interface PostingTools {
	openWindow(accountId: string, url: string): Promise<PublishWindow>
	/** Asks the platform whether the account is still signed in. */
	verifyLogin(accountId: string): Promise<LoginState>
	sleep(ms: number): Promise<unknown>
	/** For a post without media; large ones have more time. */
	timeoutMs: number
}

interface Post {
	account: PublishAccount
	adapter: CheckedAdapter
	payload: AdapterPayload
	/** Of all media, in bytes. */
	size: number
	/** Fires when nothing more may be posted. */
	signal: AbortSignal
	/** Keeps that the platform may have the post from now on. Rejects when it must not get it any more. */
	beforePublish(): Promise<void>
}

/** Pages go on building themselves after they have loaded. */
const PAGE_SETTLE_MS = 3_000
const CUT_OFF_MS = 2_000
/** A line of 4 Mbit/s. */
const MS_PER_MB = 2_000

class AdapterTimeoutError extends Failure {
	override readonly name = 'AdapterTimeoutError'
}

/** Posts to one account, in a window of its own. Rejects only when the whole run has ended. */
export async function postToAccount(post: Post, tools: PostingTools): Promise<PublishOutcome> {
	const { account, adapter, signal } = post
	signal.throwIfAborted()
	const opening = tools.openWindow(account.id, adapter.injectUrl)
	const closeWindow = () => opening.then((window) => window.close()).catch(() => {})
	signal.addEventListener('abort', closeWindow)
	let window: PublishWindow | undefined
	/** The address of the form, once the platform may have the post. */
	let formUrl: string | undefined
	try {
		window = await unlessAborted(signal, opening)
		const { page } = window
		await unlessAborted(signal, tools.sleep(PAGE_SETTLE_MS))
		const beforePublish = async () => {
			signal.throwIfAborted()
			await post.beforePublish()
			formUrl = page.url
		}
		const timeoutMs = tools.timeoutMs + Math.round(post.size / 1e6) * MS_PER_MB
		const work = { fnSource: adapter.fnSource, payload: post.payload, timeoutMs: 2 * timeoutMs, beforePublish }
		await withAdapterTimeout(runInPage(page, work), timeoutMs, `${account.platform}:${account.label}`)
		// Adapters of others may not ask. Theirs have done what they could.
		return formUrl === undefined ? POSTED : await judge(page.url, formUrl, post, tools)
	} catch (error) {
		signal.throwIfAborted()
		const message = await explain(error, window, tools)
		signal.throwIfAborted()
		if (formUrl !== undefined) {
			const url = window?.page.url ?? formUrl
			return isElsewhere(url, formUrl) ? await judge(url, formUrl, post, tools) : maybePosted(message)
		}
		if (error instanceof AdapterTimeoutError) return maybePosted(message)
		return { ok: false, status: 'failed', error: (await explainByAccount(post, tools)) ?? message }
	} finally {
		signal.removeEventListener('abort', closeWindow)
		// One that has not opened yet may wait for something else to end.
		if (window) await closeWindow()
		else void closeWindow()
	}
}

const POSTED: PublishOutcome = { ok: true, status: 'ok' }

export const maybePosted = (why: string): PublishOutcome => ({
	ok: false,
	status: 'unknown',
	error: `${why} — ${reasonText('maybePosted')}`,
})

/** The account may have been removed meanwhile. */
const askLogin = ({ account }: Post, { verifyLogin }: PostingTools): Promise<LoginState> =>
	verifyLogin(account.id).catch((error) => ({ status: 'unchecked', error: errorText(error) }))

async function explainByAccount({ account }: Post, { verifyLogin }: PostingTools): Promise<string | undefined> {
	try {
		const { status } = await verifyLogin(account.id)
		return status === 'logged_out' ? reasonText('publishSignedOut') : undefined
	} catch (error) {
		return error instanceof IpcError && error.code === 'NOT_FOUND' ? reasonText('publishAccountGone') : undefined
	}
}

/** Has the platform taken the post, now that it has left its form? */
async function judge(url: string, formUrl: string, post: Post, tools: PostingTools): Promise<PublishOutcome> {
	const { status, error } = await askLogin(post, tools)
	if (!error && status === 'logged_out') return maybePosted(reasonText('publishSignedOut'))
	// Another page may be the entrance, shown to who was signed out.
	const isSure = !isElsewhere(url, formUrl) || (!error && status === 'logged_in')
	return isSure ? POSTED : maybePosted(reasonText('publishLoginUnknown'))
}

const isElsewhere = (url: string, formUrl: string): boolean => placeOf(url) !== placeOf(formUrl)

/** Forms note in the query how far they are. */
function placeOf(url: string): string {
	const { origin, pathname } = new URL(url)
	return origin + pathname
}

async function explain(
	error: unknown,
	window: PublishWindow | undefined,
	{ sleep }: Pick<PostingTools, 'sleep'>,
): Promise<string> {
	const message = errorText(error)
	// Who is signed in and misses something has found another page than the one that was known.
	if (findReason(message)?.name === 'elementMissing')
		return sentenceOf(withDetail(reason('publishSiteChanged'), message))
	if (!window || error instanceof PageFunctionError || error instanceof AdapterTimeoutError) return message
	// Where the page is, and whether there still is one, is only known a moment after it was cut off.
	await sleep(CUT_OFF_MS)
	return reasonText(window.isClosed() ? 'publishWindowClosed' : 'publishPageLeft')
}

/** The function itself is not stopped: its window is closed. */
async function withAdapterTimeout<Result>(work: Promise<Result>, ms: number, label: string): Promise<Result> {
	let timer: NodeJS.Timeout | undefined
	const tooLate = new Promise<never>((_, reject) => {
		const error = new AdapterTimeoutError(reason('publishTimedOut', { account: label, ms }))
		timer = setTimeout(() => reject(error), ms)
	})
	return await Promise.race([work, tooLate]).finally(() => clearTimeout(timer))
}
