import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { useAuth } from '../../frame/auth'
import { Button, ErrorLine } from '../../ui'
import { ConsentPanel } from './ConsentPanel'
import { CoverWall } from './CoverWall'
import { SignInPanel } from './SignInPanel'
import { Tour, type TourOptions } from './Tour'
import { ScreenText, WaitingScreen, WelcomeScreen } from './WelcomeScreen'

/** Shows the workspace once the tour is done, someone is signed in and the question about statistics is answered. */
export function OnboardingGate({ children, ...tour }: TourOptions & { children: ReactNode }) {
	const { t } = useLocale()
	const { state, isKnown, unlock } = useAuth()
	const unlocking = useAction(unlock)
	const [isTourCompleted, setTourCompleted] = useTourCompleted()
	const hasEntered = isTourCompleted === true && isKnown && state.signedIn
	const [isConsentAnswered, setConsentAnswered] = useConsentAnswered(hasEntered)
	const { signedIn } = state
	/** The user has skipped the tour, and is to sign in for the first time. */
	const [isNew, setNew] = useState(false)
	const completeTour = useCallback(() => {
		setNew(!signedIn)
		setTourCompleted(true)
	}, [signedIn, setTourCompleted])
	useEffect(() => {
		if (signedIn) setNew(false)
	}, [signedIn])

	if (isTourCompleted === undefined || !isKnown) return <WaitingScreen />
	if (!isTourCompleted) {
		return (
			<CoverWall>
				<Tour {...tour} signedIn={state.signedIn} onCompleted={completeTour} />
			</CoverWall>
		)
	}
	if (!state.signedIn) {
		return (
			<CoverWall>
				<WelcomeScreen
					logoHeight={48}
					title={t(isNew ? 'onboarding.guide.login.title' : 'onboarding.welcomeBack.title')}
				>
					{state.isLocked ? (
						<ErrorLine
							boxed
							action={
								<Button size="sm" busy={unlocking.isRunning} onClick={unlocking.run}>
									{t('onboarding.retry')}
								</Button>
							}
						>
							{t('onboarding.locked.note')}
						</ErrorLine>
					) : (
						<ScreenText>{t(isNew ? 'onboarding.guide.login.body' : 'onboarding.welcomeBack.note')}</ScreenText>
					)}
					<SignInPanel withSignUp />
				</WelcomeScreen>
			</CoverWall>
		)
	}
	if (isConsentAnswered === undefined) return <WaitingScreen />
	if (!isConsentAnswered) {
		return (
			<CoverWall>
				<WelcomeScreen logoHeight={56} title={t('telemetry.consent.title')}>
					<ConsentPanel onAnswered={() => setConsentAnswered(true)} />
				</WelcomeScreen>
			</CoverWall>
		)
	}
	return children
}

/**
 * Whether the user has completed the tour. `undefined` until that is known. If it can't be read, the tour is shown, so
 * that the user isn't locked out.
 */
function useTourCompleted() {
	const [isCompleted, setCompleted] = useState<boolean>()
	useEffect(() => {
		ipcClient.onboarding.getState.invoke({}).then(
			({ completed }) => setCompleted(completed),
			() => setCompleted(false),
		)
	}, [])
	return [isCompleted, setCompleted] as const
}

/**
 * Whether the user has answered the question about statistics. `undefined` until that is known. If it can't be read,
 * the user is asked again. It is read at the start already, so that the question appears right after the sign-in.
 */
function useConsentAnswered(hasEntered: boolean) {
	const [isAnswered, setAnswered] = useState<boolean>()
	// biome-ignore lint/correctness/useExhaustiveDependencies: the settings may have answered it in the meantime
	useEffect(() => {
		ipcClient.telemetry.getConsent.invoke({}).then(
			(consent) => setAnswered(consent !== null),
			() => setAnswered((known) => known ?? false),
		)
	}, [hasEntered])
	return [isAnswered, setAnswered] as const
}
