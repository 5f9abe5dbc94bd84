import { Failure, reason, type Why } from '#shared'
import { reportToErrorHook } from '../../../core/errorHook'
import { accountsOf, isQuotaParked, type ProviderSessionRecord, patchProviderSession } from './accountStore'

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

/** Signed in, switched on, and not out of quota; by their numbers. */
export const usableAccounts = async (providerId: string, now = Date.now()): Promise<ProviderSessionRecord[]> =>
	(await accountsOf(providerId)).filter(
		({ cookieHeaderEnc, disabled, quotaExhaustedAt }) =>
			cookieHeaderEnc && !disabled && !isQuotaParked(quotaExhaustedAt, now),
	)

/** Somebody is signed in at its site, though perhaps without quota for today. */
export const isSignedInAt = async (providerId: string): Promise<boolean> =>
	(await accountsOf(providerId)).some(({ cookieHeaderEnc, disabled }) => cookieHeaderEnc && !disabled)

/** Why none can be used; `parked` words that their quota is used up. */
export async function unusableAccountError(providerId: string, parked: Why, now = Date.now()): Promise<Error> {
	const accounts = await accountsOf(providerId)
	if (accounts.length === 0) return new MissingProviderAccountError(providerId)
	const signedIn = accounts.filter(({ cookieHeaderEnc }) => cookieHeaderEnc)
	if (signedIn.length === 0) return new Failure(reason('sessionExpired'))
	const isParked = signedIn.some(({ disabled, quotaExhaustedAt }) => !disabled && isQuotaParked(quotaExhaustedAt, now))
	return new Failure(isParked || signedIn.some(({ disabled }) => !disabled) ? parked : reason('accountsDisabled'))
}

/** What a job learns of its account. A full disk doesn't take it, and must not lose what the site has made. */
async function note(accountId: string, learnt: Partial<ProviderSessionRecord>): Promise<void> {
	try {
		await patchProviderSession(accountId, learnt)
	} catch (error) {
		reportToErrorHook(error, 'providers.accounts')
	}
}

export const markAccountVerified = (accountId: string, now = Date.now()) =>
	note(accountId, { status: 'logged_in', lastVerifiedAt: now })

/** Its site took no order, for a reason that only people can see. */
export const markAccountUnchecked = (accountId: string) => note(accountId, { status: 'unchecked' })

/** It is passed over until the site gives new quota. */
export const markQuotaExhausted = (accountId: string, now = Date.now()) => note(accountId, { quotaExhaustedAt: now })

export const clearQuotaMark = (accountId: string) => patchProviderSession(accountId, { quotaExhaustedAt: undefined })
