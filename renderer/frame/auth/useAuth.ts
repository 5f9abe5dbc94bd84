import { useCallback, useEffect, useState } from 'react'
import { type AuthState, type PendingSignIn, SIGNED_OUT_STATE } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { readStoredLocale } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { isAuthState, isCancelledError, isPendingSignIn } from './authState'

/** The sign-in state of the app, the same in every window, and what people can do about it. */
export function useAuth() {
	const [state, setState] = useState<AuthState>(SIGNED_OUT_STATE)
	/** Has the main process said how things stand? Until then "signed out" is only a guess. */
	const [isKnown, setKnown] = useState(!globalThis.pageBridge)
	const [pending, setPending] = useState(false)
	const [waiting, setWaiting] = useState<PendingSignIn | null>(null)

	const take = useCallback((answer: unknown) => {
		if (isAuthState(answer)) setState(answer)
	}, [])

	useEffect(() => {
		if (!globalThis.pageBridge) return
		let isMounted = true
		const heard = { changed: false, pending: false }
		const stopChanged = onPush('auth:changed', (next) => {
			heard.changed = true
			take(next)
		})
		const stopPending = onPush('auth:pending', (next) => {
			heard.pending = true
			setWaiting(isPendingSignIn(next) ? next : null)
		})
		ipcClient.auth.getState
			.invoke({})
			.then((answer) => {
				// An event that came meanwhile is newer than this answer.
				if (isMounted && !heard.changed) take(answer)
				if (isMounted && !heard.pending && isPendingSignIn(answer.pending)) setWaiting(answer.pending)
			})
			.catch(() => {})
			.finally(() => {
				if (isMounted) setKnown(true)
			})
		return () => {
			isMounted = false
			stopChanged()
			stopPending()
		}
	}, [take])

	return {
		state,
		isKnown,
		/** A sign-in that this page asked for is under way. */
		pending,
		waiting,

		/** Fails when the sign-in did, but not when people cancelled it. */
		async signIn(mode: 'signin' | 'signup' = 'signin'): Promise<void> {
			setPending(true)
			try {
				take(await ipcClient.auth.signIn.invoke({ mode, locale: readStoredLocale() }))
			} catch (error) {
				if (!isCancelledError(error)) throw error
			} finally {
				setPending(false)
			}
		},
		async cancel(): Promise<void> {
			await ipcClient.auth.cancelSignIn.invoke().catch(() => {})
			setWaiting(null)
			setPending(false)
		},
		reopen: (): Promise<void> => ipcClient.auth.openSignInUrl.invoke().catch(() => {}),
		async signOut(): Promise<void> {
			take(await ipcClient.auth.signOut.invoke({}))
		},
	}
}
