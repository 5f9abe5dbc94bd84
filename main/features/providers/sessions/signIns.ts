import type { AdapterCallOptions } from '#ai'
import { type ProviderSessionView, reason, type SignInState } from '#shared'
import { unlessAborted } from '../../../core/unlessAborted'
import { broadcast } from '../../../ipc/push'
import { isAccountOf } from './accountIds'

interface SignIn {
	state: SignInState
	/** Resolves with the account's new state after the window is closed. */
	done: Promise<ProviderSessionView>
}

const byAccount = new Map<string, SignIn>()
const waiting = new Set<() => void>()

/** The accounts that are being signed in. */
export const signIns: ReadonlyMap<string, SignIn> = byAccount

export const isSigningInAt = (providerId: string): boolean =>
	[...byAccount.keys()].some((accountId) => isAccountOf(providerId, accountId))

/** Stores or removes the state of an account's sign-in. Tells all windows, and the tasks that wait for the account. */
export function setSignIn(accountId: string, signIn?: SignIn): void {
	if (signIn) byAccount.set(accountId, signIn)
	else byAccount.delete(accountId)
	broadcast('provider:sessions-changed')
	for (const look of waiting) look()
}

type Waiting = Pick<AdapterCallOptions, 'signal' | 'hold'>

/** Returns what `coming` resolves to. While the account's sign-in window is open, `hold` asks the user to close it. */
export async function pastSignIn<Result>(
	accountId: string,
	coming: Promise<Result>,
	{ hold }: Waiting,
): Promise<Result> {
	let isHeld = false
	const look = () => {
		const isOpen = byAccount.get(accountId)?.state === 'open'
		if (isOpen === isHeld) return
		isHeld = isOpen
		void hold?.(isOpen ? reason('signInOpen') : undefined)
	}
	waiting.add(look)
	look()
	try {
		return await coming
	} finally {
		waiting.delete(look)
		if (isHeld) await hold?.()
	}
}

/** Waits until the provider's current sign-in has ended, and returns its account's id. `undefined` if there is none. */
export async function nextSignedIn(providerId: string, options: Waiting): Promise<string | undefined> {
	const [accountId, signIn] = [...byAccount].find(([accountId]) => isAccountOf(providerId, accountId)) ?? []
	if (!accountId || !signIn) return undefined
	const done = signIn.done.catch(() => {})
	await pastSignIn(accountId, options.signal ? unlessAborted(options.signal, done) : done, options)
	return accountId
}
