import * as z from 'zod'
import { ACCOUNT_LABEL_MAX } from '#shared'
import { invokeProcedure, validatedProcedure } from '../../../ipc/procedures'
import {
	clearProviderQuota,
	logoutProvider,
	openProviderLogin,
	providerSessionsOverview,
	removeProviderAccount,
	updateProviderAccount,
	viewOf,
} from './login'

const id = z.string().min(1)
const account = z.object({ accountId: id })

const done = async (change: Promise<void>): Promise<{ ok: true }> => {
	await change
	return { ok: true }
}

export const sessionsRouter = {
	overview: invokeProcedure(providerSessionsOverview),
	/** Answers when the user has closed the sign-in window. `providerId` may also be the id of one account. */
	open: validatedProcedure(
		z.object({ providerId: id, addAccount: z.boolean().optional() }),
		({ providerId, addAccount }) => openProviderLogin(providerId, { addAccount }),
	),
	/** Returns the stored state of an account. If `accountId` is missing, the provider's first account is meant. */
	check: validatedProcedure(z.object({ providerId: id, accountId: id.optional() }), ({ providerId, accountId }) =>
		viewOf(accountId ?? providerId),
	),
	removeAccount: validatedProcedure(account, ({ accountId }) => done(removeProviderAccount(accountId))),
	update: validatedProcedure(
		account.extend({ label: z.string().max(ACCOUNT_LABEL_MAX).optional(), disabled: z.boolean().optional() }),
		({ accountId, ...change }) => updateProviderAccount(accountId, change),
	),
	clearQuota: validatedProcedure(account, ({ accountId }) => clearProviderQuota(accountId)),
	logout: validatedProcedure(z.object({ providerId: id }), ({ providerId }) => done(logoutProvider(providerId))),
}
