import { randomBytes } from 'node:crypto'
import { type AccountUser, type AuthState, formatDeviceCode, type PendingSignIn, SIGNED_OUT_STATE } from '#shared'
import { appVersion } from '../../core/appVersion'
import { openExternal } from '../../core/desktop'
import { IpcError } from '../../core/errors'
import { unlockSecrets } from '../../core/secrets'
import { isOwnWebService, webBaseUrl } from '../../core/webBaseUrl'
import { broadcast } from '../../ipc/push'
import { reportFunnelEvent } from '../telemetry/reportFunnel'
import { deleteAuthRecord, readAuthRecord, readAuthUser, saveAuthRecord, updateAuthRecord } from './authStore'
import { DeviceFlowError, pollDeviceAuthorization, REQUEST_TIMEOUT_MS } from './deviceFlow'

export type SignInMode = 'signin' | 'signup'

const NEW_USER_WINDOW_MS = 900_000

const realServices = { openExternal, broadcast, fetch: globalThis.fetch, pollDeviceAuthorization, reportFunnelEvent }

export function createAuthService(services: Partial<typeof realServices> = {}) {
	const { openExternal, broadcast, fetch, pollDeviceAuthorization, reportFunnelEvent } = {
		...realServices,
		...services,
	}
	let state = SIGNED_OUT_STATE
	let pending: PendingSignIn | null = null
	let cancellation: AbortController | undefined
	let running: Promise<AuthState> | undefined
	let restored: Promise<void> = Promise.resolve()

	function publishAuthState(next: AuthState): AuthState {
		state = next
		broadcast('auth:changed', next)
		return next
	}
	function publishPendingSignIn(next: PendingSignIn | null): void {
		pending = next
		broadcast('auth:pending', next)
	}

	async function openInBrowser(url: string): Promise<void> {
		try {
			await openExternal(url)
		} catch (error) {
			throw new IpcError('INTERNAL', 'Could not open the browser for sign-in', error)
		}
	}

	async function runDeviceSignIn(mode: SignInMode, locale?: string): Promise<AuthState> {
		const code = randomBytes(32).toString('hex')
		const base = webBaseUrl()
		const language = locale && isOwnWebService() ? `&lang=${encodeURIComponent(locale)}` : ''
		const confirmUrl = buildConfirmUrl(base, code, mode) + language
		const cancelling = new AbortController()
		cancellation = cancelling
		publishPendingSignIn({ shortCode: formatDeviceCode(code), confirmUrl, startedAt: Date.now() })
		try {
			await openInBrowser(confirmUrl)
			const { signal } = cancelling
			const authorization = await pollDeviceAuthorization({ code, webBaseUrl: base, signal }).catch(rethrowForPages)
			await unlockSecrets()
			// The user may have cancelled the sign-in while the system asked for the keychain's password.
			if (signal.aborted) throw cancelled()
			await saveAuthRecord(authorization)
			reportAuthCompleted(authorization.user)
			return publishAuthState({ signedIn: true, user: authorization.user })
		} finally {
			if (cancellation === cancelling) forgetPending()
		}
	}

	function forgetPending(): void {
		cancellation = undefined
		publishPendingSignIn(null)
	}

	function reportAuthCompleted({ createdAt }: AccountUser): void {
		const isNew = createdAt !== undefined && Date.now() - createdAt < NEW_USER_WINDOW_MS
		const variant = isNew ? 'new_user' : 'returning'
		void reportFunnelEvent({ family: 'desktop_auth_completed', name: 'auth/device-flow', variant }, appVersion)
	}

	/**
	 * Asks the web service about the stored account. If there is no clear answer, the stored account stays, so that the
	 * user can work offline.
	 */
	async function refresh(token: string, known: AccountUser): Promise<void> {
		const response = await fetch(`${webBaseUrl()}/api/desktop/me`, {
			headers: { authorization: `Bearer ${token}` },
			signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
		})
		if (response.status === 401) {
			if (await updateAuthRecord(token, null)) publishAuthState(SIGNED_OUT_STATE)
			return
		}
		const answer = response.ok ? ((await response.json()) as { user?: unknown } | null) : null
		const user = refreshedUser(answer?.user, known)
		if (user && (await updateAuthRecord(token, user))) publishAuthState({ signedIn: true, user })
	}

	return {
		/** Waits until the stored sign-in was read, so that a page that asks early doesn't show the user as signed out. */
		async getAuthState(): Promise<AuthState> {
			await restored
			return state
		},
		getPendingSignIn: () => pending,
		/** Does the running sign-in wait for this device code? */
		isAwaited: (code: string): boolean => pending?.confirmUrl.includes(code) ?? false,

		/** While a sign-in runs, every further call joins it. */
		startSignIn(mode: SignInMode = 'signin', locale?: string): Promise<AuthState> {
			if (running) return running
			const own = runDeviceSignIn(mode, locale).finally(() => {
				if (running === own) running = undefined
			})
			running = own
			return own
		},
		/** Cancels the running sign-in. The next one can start at once, even if the browser is still opening. */
		cancelPendingSignIn(): void {
			if (!cancellation) return
			cancellation.abort()
			running = undefined
			forgetPending()
		},
		async reopenSignInBrowser(): Promise<void> {
			if (!pending) throw new IpcError('NOT_FOUND', 'No sign-in is waiting for the browser')
			await openInBrowser(pending.confirmUrl)
		},
		async clearSignIn(): Promise<AuthState> {
			await deleteAuthRecord()
			return publishAuthState(SIGNED_OUT_STATE)
		},

		/** Reads the stored sign-in again. The system may ask for the keychain's password. */
		async unlockSignIn(): Promise<AuthState> {
			await unlockSecrets()
			return publishAuthState(await readStoredState())
		},

		/**
		 * Restores the stored sign-in at start, and refreshes its account once the keychain is open. The user can work on
		 * while the system asks for the password. Never fails.
		 */
		async initAuthState(unlocked: Promise<void> = Promise.resolve()): Promise<void> {
			restored = readAuthUser().then(
				(user) => {
					if (user) state = { signedIn: true, user }
				},
				() => {},
			)
			try {
				await Promise.all([restored, unlocked])
				const record = await readAuthRecord()
				if (record) return await refresh(record.token, record.user)
				const stored = await readStoredState()
				if (stored.isLocked) publishAuthState(stored)
			} catch {
				// The computer is offline, or the answer was invalid. The stored sign-in stays.
			}
		},
	}
}

export const authService = createAuthService()

async function readStoredState(): Promise<AuthState> {
	const user = await readAuthUser()
	if (!user) return SIGNED_OUT_STATE
	return (await readAuthRecord()) ? { signedIn: true, user } : { ...SIGNED_OUT_STATE, isLocked: true }
}

function buildConfirmUrl(base: string, code: string, mode: SignInMode): string {
	const path = `/auth/desktop?code=${code}`
	return mode === 'signup' ? `${base}/signup?from=desktop&redirect=${encodeURIComponent(path)}` : base + path
}

const cancelled = () => new IpcError('CANCELLED', 'Sign-in was cancelled')

function rethrowForPages(error: unknown): never {
	if (!(error instanceof DeviceFlowError)) throw error
	switch (error.kind) {
		case 'ABORTED':
			throw cancelled()
		case 'EXPIRED':
		case 'TIMEOUT':
			throw new IpcError('TIMEOUT', 'Sign-in was not completed in time')
		case 'BAD_RESPONSE':
			throw error
	}
}

/** The account in the web service's answer. Fields that are missing there keep their known values. */
function refreshedUser(answer: unknown, known: AccountUser): AccountUser | undefined {
	const { email, name, createdAt } = (answer ?? {}) as Record<string, unknown>
	if (typeof email !== 'string') return undefined
	return {
		email,
		name: typeof name === 'string' ? name : known.name,
		createdAt: typeof createdAt === 'number' ? createdAt : known.createdAt,
	}
}
