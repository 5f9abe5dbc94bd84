/*
 * Starts a sign-in and shows how it goes: a card with the code while one waits, a busy button
 * while it is pending, and an error line with a retry after a failure. The attempt itself lives in
 * `useAuth`; only the failure flag is kept here. Success isn't handled here either, so the parent
 * has to watch the auth state and move on.
 */
import { useEffect, useRef, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { DeviceCodeCard, useAuth } from '../../frame/auth'
import { Button, ErrorLine } from '../../ui'
import { ScreenText } from './WelcomeScreen'

/** Signs in through the browser. `withSignUp` also offers to create an account. */
export function SignInPanel({ withSignUp = false }: { withSignUp?: boolean }) {
	const { t } = useLocale()
	const { pending, waiting, signIn, reopen, cancel } = useAuth()
	const [hasFailed, setFailed] = useState(false)
	const signInButton = useRef<HTMLButtonElement>(null)

	// A failed report is dropped, because the user can sign in without it.
	useEffect(() => {
		ipcClient.onboarding.signupPromptShown.invoke({}).catch(() => {})
	}, [])

	const start = (mode: 'signin' | 'signup') => {
		setFailed(false)
		// Whatever rejects brings up the error line. A cancelled attempt must therefore not reject
		// here.
		signIn(mode).catch(() => setFailed(true))
	}

	const stopWaiting = () => {
		// The button "Cancel" disappears with its card, so the focus moves to the sign-in button.
		signInButton.current?.focus()
		void cancel()
	}

	return (
		<>
			<ScreenText>{t('onboarding.login.note')}</ScreenText>
			{waiting && <DeviceCodeCard waiting={waiting} onReopen={reopen} onCancel={stopWaiting} />}
			<div className="grid gap-2">
				<Button ref={signInButton} look="primary" size="lg" busy={pending} autoFocus onClick={() => start('signin')}>
					{pending ? t('onboarding.login.pending') : t('onboarding.login.button')}
				</Button>
				{withSignUp && (
					<Button size="lg" disabled={pending} onClick={() => start('signup')}>
						{t('onboarding.register.button')}
					</Button>
				)}
			</div>
			{hasFailed && (
				<ErrorLine
					boxed
					action={
						<Button size="sm" disabled={pending} onClick={() => start('signin')}>
							{t('onboarding.retry')}
						</Button>
					}
				>
					{t('onboarding.error')}
				</ErrorLine>
			)}
		</>
	)
}
