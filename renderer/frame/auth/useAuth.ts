import { useState } from 'react'
import { SIGNED_OUT_STATE } from '#shared'
import { mainQueryClient, queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { readStoredLocale } from '../../core/locale'
import { isCancelledError } from './authState'

const { auth } = ipcClient
const stored = queryOf(auth.getState, {})

/** The sign-in state of the app, which is the same in every window, and functions to change it. */
export function useAuth() {
	const isInApp = globalThis.pageBridge !== undefined
	const { data, isFetched } = useAnswer({ ...stored, enabled: isInApp })
	/** A sign-in that this page asked for is under way. */
	const [pending, setPending] = useState(false)

	return {
		state: data ?? SIGNED_OUT_STATE,
		/** `false` until the main process has answered. Until then, `state` only assumes "signed out". */
		isKnown: !isInApp || isFetched,
		pending,
		waiting: data?.pending ?? null,

		/** Throws if the sign-in fails, but not if the user cancels it. */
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
