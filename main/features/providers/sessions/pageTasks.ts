import { setTimeout as sleep } from 'node:timers/promises'
import { type AdapterCallOptions, PassingError } from '#ai'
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
	/** Asks once a second whether it has come to that; false when the time is up. */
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
	/** Loads the page though it is shown already: what an earlier order has left there must not go along. */
	isFresh?: boolean
	/** When its turn has come, before the page is loaded. */
	prepare?(): Promise<void>
	work(page: SitePage<Tools>): Promise<Result>
}

/** The site can't be reached, with whatever account. */
export class SiteUnreachableError extends PassingError {}

/** When each account's page was loaded: one that stands there for long may have lost touch with its site. */
const loadedAt = new Map<string, number>()
const STALE_MS = 120_000

/** The accounts whose pages are at work, each with the end of that. */
const atWork = new Map<string, Promise<unknown>>()

/** Resolves once the account's page is free; nothing when it is. */
export const pageIsFree = (accountId: string): Promise<unknown> | undefined => atWork.get(accountId)

/** Works in the hidden page of an account when its turn comes. Tasks of different accounts run side by side. */
export async function runPageTask<Tools, Result>(task: PageTask<Tools, Result>): Promise<Result> {
	try {
		return await runInTurn(task)
	} catch (error) {
		// That the app is closing is no failure: what can go on does so after the next start.
		if (desktop().profiles.hasEnded) return await new Promise(() => {})
		throw error
	}
}

async function runInTurn<Tools, Result>(task: PageTask<Tools, Result>): Promise<Result> {
	const { accountId, url, isFresh } = task
	const page = await pastSignIn(accountId, hiddenPageOf(accountId, task.signal), task)
	// Somebody signs the account out, say.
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

/** Whoever is cancelled while others work there waits no longer. */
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
			// A computer that sleeps between two looks loses no time; a page that hangs does.
			for (let spentMs = 0; ; spentMs += 1_000) {
				const since = performance.now()
				// A page that is just changing has no answer yet.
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
