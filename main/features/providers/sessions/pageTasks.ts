import { setTimeout as sleep } from 'node:timers/promises'
import { type AdapterCallOptions, TemporaryError } from '#ai'
import { Failure, reason, withDetail } from '#shared'
import { desktop } from '../../../core/desktop'
import type { WebPage } from '../../../shell'
import { type PageFunction, type SiteTools, scriptOf } from './pageScript'
import { providerProfile } from './profiles'
import { pastSignIn } from './signIns'

const LOAD_TIMEOUT_MS = 45_000
const ANSWER_TIMEOUT_MS = 60_000

/** An account's page while a task works in it. `Tools` are what functions that run there can use. */
export interface SitePage<Tools> extends Pick<WebPage, 'url' | 'type' | 'setFiles'> {
	accountId: string
	run<Args extends unknown[], Result>(run: PageFunction<Tools, Args, Result>, ...args: Args): Promise<Awaited<Result>>
	/** Calls `is` in the page once a second until its answer is truthy. Returns `false` if the time is up before that. */
	until<Args extends unknown[]>(
		timeoutMs: number,
		is: PageFunction<Tools, Args, unknown>,
		...args: Args
	): Promise<boolean>
	/** Fails as soon as the task is cancelled. */
	pause(ms: number): Promise<void>
}

interface PageTask<Tools, Result> extends Pick<AdapterCallOptions, 'signal' | 'hold'> {
	accountId: string
	url: string
	tools: SiteTools<Tools>
	/** Loads the page even if it is shown already. Otherwise what an earlier order has left there would be sent along. */
	isFresh?: boolean
	/** Called when the task's turn has come, before the page is loaded. */
	prepare?(): Promise<void>
	work(page: SitePage<Tools>): Promise<Result>
}

/** The site can't be reached. Another account wouldn't help. */
export class SiteUnreachableError extends TemporaryError {}

/** When each account's page was loaded. An old page is loaded again, because it may have lost touch with its site. */
const loadedAt = new Map<string, number>()
const STALE_MS = 120_000

/** The accounts whose hidden page is in use, each with a promise that resolves when that ends. */
const atWork = new Map<string, Promise<unknown>>()

/** Resolves once the task that uses the account's page has ended. `undefined` if there is none. */
export const untilPageIsFree = (accountId: string): Promise<unknown> | undefined => atWork.get(accountId)

/** Runs a task in the account's hidden page. Tasks of one account wait for each other, those of others don't. */
export async function runPageTask<Tools, Result>(task: PageTask<Tools, Result>): Promise<Result> {
	try {
		return await runInTurn(task)
	} catch (error) {
		// Never resolves while the app is closing. So the job isn't stored as failed, and can go on after the next start.
		if (desktop().profiles.hasEnded) return await new Promise(() => {})
		throw error
	}
}

async function runInTurn<Tools, Result>(task: PageTask<Tools, Result>): Promise<Result> {
	const { accountId, url, isFresh } = task
	const page = await pastSignIn(accountId, hiddenPageOf(accountId, task.signal), task)
	// The page is closed when the user signs the account out, for example.
	const gone = new AbortController()
	void page.closed.then(() => gone.abort(new Failure(reason('sitePageClosed'))))
	const signal = AbortSignal.any([gone.signal, ...(task.signal ? [task.signal] : [])])
	const work = async () => {
		await task.prepare?.()
		const age = performance.now() - (loadedAt.get(accountId) ?? Number.NEGATIVE_INFINITY)
		if (isFresh || page.url !== url || age > STALE_MS) {
			await page.load(url, LOAD_TIMEOUT_MS).catch(throwUnreachable(url))
			loadedAt.set(accountId, performance.now())
		}
		return await task.work(toSitePage(page, { ...task, signal }))
	}
	const working = work()
	atWork.set(
		accountId,
		working.catch(() => {}),
	)
	try {
		return await working
	} catch (error) {
		gone.signal.throwIfAborted()
		throw error
	} finally {
		atWork.delete(accountId)
		await page.close()
	}
}

const throwUnreachable = (url: string) => (error: Error) => {
	throw new SiteUnreachableError(withDetail(reason('siteUnreachable', { host: new URL(url).host }), error.message))
}

/** Waits for the account's hidden page. Rejects at once if the task is cancelled while other tasks use the page. */
function hiddenPageOf(accountId: string, signal?: AbortSignal): Promise<WebPage> {
	signal?.throwIfAborted()
	const coming = providerProfile(accountId).hidden()
	return new Promise((resolve, reject) => {
		signal?.addEventListener('abort', () => reject(signal.reason), { once: true })
		coming.then((page) => (signal?.aborted ? page.close() : resolve(page))).catch(reject)
	})
}

function toSitePage<Tools>(page: WebPage, { accountId, tools, signal }: PageTask<Tools, unknown>): SitePage<Tools> {
	const run: SitePage<Tools>['run'] = (run, ...args) =>
		signal?.aborted ? Promise.reject(signal.reason) : page.run(scriptOf(tools, run, ...args), ANSWER_TIMEOUT_MS)
	const pause = (ms: number) => sleep(ms, undefined, { signal })
	return {
		accountId,
		get url() {
			return page.url
		},
		run,
		until: async (timeoutMs, is, ...args) => {
			// A pause counts as one second, even if the computer slept meanwhile. The page's own delays count in full.
			for (let spentMs = 0; ; spentMs += 1_000) {
				const since = performance.now()
				// Errors are ignored, because a page that is just loading another address can't answer.
				if (await run(is, ...args).catch(() => signal?.throwIfAborted())) return true
				spentMs += performance.now() - since
				if (spentMs >= timeoutMs) return false
				await pause(1_000)
			}
		},
		pause,
		type: (text) => page.type(text),
		setFiles: (input, paths) => page.setFiles(input, paths),
	}
}
