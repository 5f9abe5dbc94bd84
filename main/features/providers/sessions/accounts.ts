import { Failure, reason, type SiteMedia, type Why } from '#shared'
import { reportToErrorHook } from '../../../core/errorHook'
import { accountsOf, type ProviderSessionRecord, parkedMedia, patchProviderSession, quotaMarksOf } from './accountStore'

/** The job engine has people asked to sign in. */
export class MissingProviderAccountError extends Failure {
	override readonly name = 'MissingProviderAccountError'

	/** `providerId` may also be an account's id: people are to sign in to that one then. */
	constructor(
		readonly providerId: string,
		why: Why = reason('noAccount', { provider: providerId }),
		options?: ErrorOptions,
	) {
		super(why, options)
	}
}

/** Signed in, switched on, and not out of quota for what is wanted; by their numbers. */
export const usableAccounts = async (
	providerId: string,
	wanted: SiteMedia,
	now = Date.now(),
): Promise<ProviderSessionRecord[]> =>
	(await accountsOf(providerId)).filter((record) => {
		const isParked = parkedMedia(record, now).some(([media]) => media === wanted)
		return record.cookieHeaderEnc && !record.disabled && !isParked
	})

/** Somebody is signed in at its site, though perhaps without quota for today. */
export const isSignedInAt = async (providerId: string): Promise<boolean> =>
	(await accountsOf(providerId)).some(({ cookieHeaderEnc, disabled }) => cookieHeaderEnc && !disabled)

/** Why none can be used; `parked` words that their quota is used up. */
export async function unusableAccountError(providerId: string, parked: Why): Promise<Error> {
	const accounts = await accountsOf(providerId)
	if (accounts.length === 0) return new MissingProviderAccountError(providerId)
	const signedIn = accounts.filter(({ cookieHeaderEnc }) => cookieHeaderEnc)
	if (signedIn.length === 0) return new Failure(reason('sessionExpired'))
	return new Failure(signedIn.some(({ disabled }) => !disabled) ? parked : reason('accountsDisabled'))
}

/** What a job learns of its account. A full disk doesn't take it, and must not lose what the site has made. */
async function note(accountId: string, learnt: Parameters<typeof patchProviderSession>[1]): Promise<void> {
	try {
		await patchProviderSession(accountId, learnt)
	} catch (error) {
		reportToErrorHook(error, 'providers.accounts')
	}
}

export const markAccountVerified = (accountId: string, now = Date.now()) =>
	note(accountId, { status: 'logged_in', lastVerifiedAt: now })

/** Its site takes no order, or shows none, for a reason that only people can see. */
export const markAccountUnchecked = (accountId: string) => note(accountId, { status: 'unchecked' })

/** For that it is passed over until the site gives new quota. */
export const markQuotaExhausted = (accountId: string, media: SiteMedia, now = Date.now()) =>
	note(accountId, (record) => ({ quotaExhaustedAt: { ...quotaMarksOf(record), [media]: now } }))

export const clearQuotaMark = (accountId: string) => patchProviderSession(accountId, { quotaExhaustedAt: undefined })
