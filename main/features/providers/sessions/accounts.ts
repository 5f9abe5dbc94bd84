import { Failure, reason, type SiteMedia, type Why } from '#shared'
import { reportToErrorHook } from '../../../core/errorHook'
import { accountsOf, type ProviderSessionRecord, parkedMedia, patchProviderSession, quotaMarksOf } from './accountStore'

/** The user has to sign in before the provider can be used. The job queue asks the user to do that. */
export class MissingProviderAccountError extends Failure {
	override readonly name = 'MissingProviderAccountError'

	/** `providerId` may also be the id of an account, which the user is then asked to sign in to. */
	constructor(
		readonly providerId: string,
		why: Why = reason('noAccount', { provider: providerId }),
		options?: ErrorOptions,
	) {
		super(why, options)
	}
}

/** The accounts that are signed in, switched on and have quota left for `wanted`, sorted by `accountNumber`. */
export const usableAccounts = async (
	providerId: string,
	wanted: SiteMedia,
	now = Date.now(),
): Promise<ProviderSessionRecord[]> =>
	(await accountsOf(providerId)).filter((record) => {
		const isParked = parkedMedia(record, now).some(([media]) => media === wanted)
		return record.cookieHeaderEnc && !record.disabled && !isParked
	})

/** Whether the provider has an account that is signed in and switched on, even if its quota for today is used up. */
export const isSignedInAt = async (providerId: string): Promise<boolean> =>
	(await accountsOf(providerId)).some(({ cookieHeaderEnc, disabled }) => cookieHeaderEnc && !disabled)

/** The error for a provider without a usable account. `parked` is the reason to give if only quota is missing. */
export async function unusableAccountError(providerId: string, parked: Why): Promise<Error> {
	const accounts = await accountsOf(providerId)
	if (accounts.length === 0) return new MissingProviderAccountError(providerId)
	const signedIn = accounts.filter(({ cookieHeaderEnc }) => cookieHeaderEnc)
	if (signedIn.length === 0) return new Failure(reason('sessionExpired'))
	return new Failure(signedIn.some(({ disabled }) => !disabled) ? parked : reason('accountsDisabled'))
}

/** Stores what a job has learnt about its account. Never fails, so that a full disk doesn't lose a finished result. */
async function note(accountId: string, learnt: Parameters<typeof patchProviderSession>[1]): Promise<void> {
	try {
		await patchProviderSession(accountId, learnt)
	} catch (error) {
		reportToErrorHook(error, 'providers.accounts')
	}
}

export const markAccountVerified = (accountId: string, now = Date.now()) =>
	note(accountId, { status: 'logged_in', lastVerifiedAt: now })

/** Notes that the site doesn't take or show the account's orders. The user has to look at the site to see why. */
export const markAccountUnchecked = (accountId: string) => note(accountId, { status: 'unchecked' })

/** Notes that the quota for `media` is used up. `usableAccounts` then leaves the account out for such media. */
export const markQuotaExhausted = (accountId: string, media: SiteMedia, now = Date.now()) =>
	note(accountId, (record) => ({ quotaExhaustedAt: { ...quotaMarksOf(record), [media]: now } }))

export const clearQuotaMark = (accountId: string) => patchProviderSession(accountId, { quotaExhaustedAt: undefined })
