import { useState } from 'react'
import { SIGNED_OUT_STATE } from '#shared'
import { mainQueryClient, queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { readStoredLocale } from '../../core/locale'
import { isCancelledError } from './authState'

const { auth } = ipcClient
const stored = queryOf(auth.getState, {})

/** The sign-in state of the app, the same in every window, and what people can do about it. */
export function useAuth() {
	const isInApp = globalThis.pageBridge !== undefined
	const { data, isFetched } = useAnswer({ ...stored, enabled: isInApp })
	/** A sign-in that this page asked for is under way. */
	const [pending, setPending] = useState(false)

	return {
		state: data ?? SIGNED_OUT_STATE,
		/** Has the main process said how things stand? Until then "signed out" is only a guess. */
		isKnown: !isInApp || isFetched,
		pending,
		waiting: data?.pending ?? null,

		/** Fails when the sign-in did, but not when people cancelled it. */
		async signIn(mode: 'signin' | 'signup' = 'signin'): Promise<void> {
			setPending(true)
			try {
				await auth.signIn.invoke({ mode, locale: readStoredLocale() })
			} catch (error) {
				if (!isCancelledError(error)) throw error
			} finally {
				setPending(false)
			}
		},
		async cancel(): Promise<void> {
			await auth.cancelSignIn.invoke().catch(() => {})
			mainQueryClient.setQueryData(stored.queryKey, (known: typeof data) => known && { ...known, pending: null })
			setPending(false)
		},
		reopen: (): Promise<void> => auth.openSignInUrl.invoke().catch(() => {}),
		/** Reads the stored sign-in again. The system may ask the user to unlock its keychain first. */
		async unlock(): Promise<void> {
			await auth.unlock.invoke()
		},
		signOut: () => auth.signOut.invoke({}),
	}
}
