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
import { type Following, followSite, isAtForm, readForm, watchForm } from './followSite'
import { type LoginState, whyOtherPerson } from './login'
import type { AdapterPayload } from './payload'
import { PageFunctionError, runInPage } from './runInPage'
import type { PublishWindow } from './windows'

export interface PostingTools {
	openWindow(accountId: string, url: string): Promise<PublishWindow>
	/** Asks the platform whether the account is still signed in. */
	verifyLogin(accountId: string): Promise<LoginState>
	sleep(ms: number): Promise<unknown>
	/** The time limit of a post without media. Large media get more time. */
	timeoutMs: number
}

interface Post {
	account: PublishAccount
	adapter: CheckedAdapter
	payload: AdapterPayload
	/** The size of all media, in bytes. */
	size: number
	/** Fires when nothing more may be posted. */
	signal: AbortSignal
	/** Stores that the platform may have the post from now on. Rejects if the post must not be sent any more. */
	beforePublish(): Promise<void>
	/** Called when the site asks the user for something in the account's window. */
	onAsked(): Promise<void>
}

/** How long a page gets to build its form after it has loaded. */
const PAGE_SETTLE_MS = 3_000
const CUT_OFF_MS = 2_000
/** The time for a megabyte at 4 Mbit/s. */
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
	/** Set once the platform may have the post. */
	let following: Following | undefined
	let hasFunctionEnded = false
	let hasAsked = false
	const onAsked = async () => {
		hasAsked = true
		await post.onAsked()
	}
	try {
		const opened = await unlessAborted(signal, opening)
		window = opened
		const { page } = opened
		await unlessAborted(signal, tools.sleep(PAGE_SETTLE_MS))
		const beforePublish = async () => {
			signal.throwIfAborted()
			const form = await readForm(page)
			await post.beforePublish()
			following = { window: opened, form, title: post.payload.data.title, signal, onAsked, sleep: tools.sleep }
			watchForm(following, () => hasFunctionEnded).catch(() => {})
		}
		const timeoutMs = tools.timeoutMs + Math.round(post.size / 1e6) * MS_PER_MB
		const work = { fnSource: adapter.fnSource, payload: post.payload, timeoutMs: 2 * timeoutMs, beforePublish }
		const done = withAdapterTimeout(runInPage(page, work), timeoutMs, `${account.platform}:${account.label}`)
		await done.finally(() => {
			hasFunctionEnded = true
		})
		// `following` is missing if the adapter hasn't called `beforePublish`. Adapters of some plugins never do, so the post
		// counts as sent.
		return following ? await judge(following, post, tools) : POSTED
	} catch (error) {
		signal.throwIfAborted()
		const message = await explain(error, window, tools)
		signal.throwIfAborted()
		if (following) {
			if (isAtForm(following) && hasEndedItself(error))
				return maybePosted(hasAsked ? reasonText('publishSiteAsks') : message)
			return await judge(following, post, tools, message)
		}
		if (error instanceof AdapterTimeoutError) return maybePosted(message)
		return { ok: false, status: 'failed', error: (await explainByAccount(post, tools)) ?? message }
	} finally {
		signal.removeEventListener('abort', closeWindow)
		// A window that is still opening isn't waited for, because it may only open when the user has closed the account's
		// sign-in window.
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

/** An error counts as `unchecked`. The account may have been removed meanwhile, for example. */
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

/**
 * Finds out whether the platform has taken the post. `cutOff` says why the adapter's function didn't finish. The page
 * may then have reloaded its form, without taking the post.
 */
async function judge(following: Following, post: Post, tools: PostingTools, cutOff?: string): Promise<PublishOutcome> {
	const shown = await followSite(following)
	if (shown === 'closed') return maybePosted(reasonText('publishWindowClosed'))
	if (shown === 'asked') return maybePosted(reasonText('publishSiteAsks'))
	if (shown === 'loading') return maybePosted(reasonText('publishSiteLoads'))
	const wasAtForm = isAtForm(following)
	if (cutOff && wasAtForm && shown === 'quiet') return maybePosted(cutOff)

	const { status, profile, error } = await askLogin(post, tools)
	const other = whyOtherPerson(post.account, profile)
	if (other) return maybePosted(sentenceOf(other))
	if (!error && status === 'logged_out') return maybePosted(reasonText('publishSignedOut'))
	// A page other than the form may be the platform's sign-in page, so the account must still be signed in.
	const isSure = wasAtForm || (!error && status === 'logged_in')
	return isSure ? POSTED : maybePosted(reasonText('publishLoginUnknown'))
}

/** Whether the adapter's function has failed or was stopped by the app. Otherwise the page was left while it ran. */
const hasEndedItself = (error: unknown): boolean => error instanceof PageFunctionError || error instanceof Failure

async function explain(
	error: unknown,
	window: PublishWindow | undefined,
	{ sleep }: Pick<PostingTools, 'sleep'>,
): Promise<string> {
	const message = errorText(error)
	// If the adapter can't find an element, the site has probably changed its page.
	if (findReason(message)?.name === 'elementMissing')
		return sentenceOf(withDetail(reason('publishSiteChanged'), message))
	if (!window || hasEndedItself(error)) return message
	// Only a moment later is it known whether the window was closed, or where the page has gone.
	await sleep(CUT_OFF_MS)
	return reasonText(window.isClosed() ? 'publishWindowClosed' : 'publishPageLeft')
}

/** Stops waiting for the adapter's function after `ms`. The function itself may go on until its window is closed. */
async function withAdapterTimeout<Result>(work: Promise<Result>, ms: number, label: string): Promise<Result> {
	let timer: NodeJS.Timeout | undefined
	const tooLate = new Promise<never>((_, reject) => {
		const error = new AdapterTimeoutError(reason('publishTimedOut', { account: label, ms }))
		timer = setTimeout(() => reject(error), ms)
	})
	return await Promise.race([work, tooLate]).finally(() => clearTimeout(timer))
}
