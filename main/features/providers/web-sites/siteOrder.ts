import { setTimeout as pause } from 'node:timers/promises'
import type { AdapterCallOptions, PollResult, ProviderContext } from '#ai'
import { errorText, Failure, reason, type SiteMedia, sentenceOf, type Why, whyOf, withDetail } from '#shared'
import {
	MissingProviderAccountError,
	markAccountUnchecked,
	markAccountVerified,
	markQuotaExhausted,
	unusableAccountError,
	usableAccounts,
} from '../sessions/accounts'
import type { SiteTools } from '../sessions/pageScript'
import { runPageTask, type SitePage, SiteUnreachableError } from '../sessions/pageTasks'
import { nextSignedIn } from '../sessions/signIns'

/** The site says that the account's free quota is used up. */
export class SiteQuotaError extends Failure {}

/** The site is still making another order. The results of both would be mixed up. */
export class SiteBusyError extends Error {}

/** The account can't be used any more. For example, another order has used up its quota while this one waited. */
class AccountChangedError extends Error {}

/** Tells whether an order has been sent to the site. */
export interface Sending {
	/** Call it right before the order is sent. Throws if the order isn't wanted any more, such as a cancelled one. */
	begin(): Promise<void>
	/**
	 * The site may have taken the order, which costs quota. The order then isn't sent again, unless the site says that
	 * the account's quota is used up.
	 */
	isSent: boolean
}

interface SiteOrder<Tools, Result> {
	context: ProviderContext
	site: string
	media: SiteMedia
	url: string
	tools: SiteTools<Tools>
	/** The reason to give if no account has quota left. */
	parked: Why
	options?: AdapterCallOptions
	work(page: SitePage<Tools>, sending: Sending): Promise<Result>
}

const ASK_AGAIN_MS = 15_000

/**
 * Sends the order with the first account that can make it. Skips accounts without quota, and those from which the site
 * doesn't take the order.
 */
export async function orderFromSite<Tools, Result>(order: SiteOrder<Tools, Result>): Promise<Result> {
	const { context, site, media, parked, options = {} } = order
	const passedOver = new Set<string>()
	let failure: unknown
	let unwanted: unknown
	const begin = async () => {
		try {
			await options.begin?.()
		} catch (error) {
			unwanted = error
			throw error
		}
	}
	for (;;) {
		const usable = await usableAccounts(context.providerId, media)
		const account = usable.find(({ providerId }) => !passedOver.has(providerId))
		if (!account) {
			const signedIn = await nextSignedIn(context.providerId, options)
			if (!signedIn) throw failure ?? (await unusableAccountError(context.providerId, parked))
			passedOver.delete(signedIn)
			continue
		}
		const accountId = account.providerId
		const sending: Sending = { isSent: false, begin }
		try {
			return await orderFrom(accountId, order, sending)
		} catch (error) {
			options.signal?.throwIfAborted()
			// `begin` has thrown, so neither the site nor the account is to blame, and no other account is tried.
			if (unwanted) throw unwanted
			if (error instanceof AccountChangedError) continue
			if (error instanceof SiteBusyError) {
				// During this pause the page is free, so other tasks can check their orders.
				await pause(ASK_AGAIN_MS, undefined, { signal: options.signal })
			} else if (error instanceof SiteQuotaError) {
				await markQuotaExhausted(accountId, media)
				passedOver.add(accountId)
				failure = error
			} else if (sending.isSent || error instanceof SiteUnreachableError) {
				throw error
			} else {
				await markAccountUnchecked(accountId)
				passedOver.add(accountId)
				const why = withDetail(reason('siteNotReady', { site }), whyOf(error))
				// The user may have closed the window of a new account before signing in, and is then asked to sign in again.
				const isNew = account.status === 'unused'
				failure = isNew
					? new MissingProviderAccountError(accountId, why, { cause: error })
					: new Failure(why, { cause: error })
			}
		}
	}
}

async function orderFrom<Tools, Result>(
	accountId: string,
	{ context, media, url, tools, options = {}, work }: SiteOrder<Tools, Result>,
	sending: Sending,
): Promise<Result> {
	const result = await runPageTask({
		accountId,
		url,
		tools,
		signal: options.signal,
		hold: options.hold,
		isFresh: true,
		prepare: async () => {
			const usable = await usableAccounts(context.providerId, media)
			if (!usable.some((account) => account.providerId === accountId)) throw new AccountChangedError()
		},
		work: (page) => work(page, sending),
	})
	await markAccountVerified(accountId)
	return result
}

/** The poll result if an order couldn't be checked. The error counts as temporary, because the next check may work. */
export async function notFollowed(
	{ site, accountId }: { site: string; accountId: string },
	error: unknown,
	signal?: AbortSignal,
): Promise<PollResult> {
	signal?.throwIfAborted()
	if (error instanceof SiteUnreachableError) return { status: 'transient_error', message: errorText(error) }
	await markAccountUnchecked(accountId)
	const why = withDetail(reason('siteNotFollowed', { site }), errorText(error))
	return { status: 'transient_error', message: sentenceOf(why) }
}
