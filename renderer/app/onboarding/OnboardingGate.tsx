import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAuth } from '../../frame/auth'
import { ConsentPanel } from './ConsentPanel'
import { SignInPanel } from './SignInPanel'
import { Tour, type TourOptions } from './Tour'
import { ScreenText, WaitingScreen, WelcomeScreen } from './WelcomeScreen'

/** Shows the workspace once the tour is done, someone is signed in and the question about statistics is answered. */
export function OnboardingGate({ children, ...tour }: TourOptions & { children: ReactNode }) {
	const { t } = useLocale()
	const { state, isKnown } = useAuth()
	const [isTourCompleted, setTourCompleted] = useTourCompleted()
	const hasEntered = isTourCompleted === true && isKnown && state.signedIn
	const [isConsentAnswered, setConsentAnswered] = useConsentAnswered(hasEntered)
	const { signedIn } = state
	/** Has skipped the tour, and signs in for the first time. */
	const [isNew, setNew] = useState(false)
	const completeTour = useCallback(() => {
		setNew(!signedIn)
		setTourCompleted(true)
	}, [signedIn, setTourCompleted])
	useEffect(() => {
		if (signedIn) setNew(false)
	}, [signedIn])

	if (isTourCompleted === undefined || !isKnown) return <WaitingScreen />
	if (!isTourCompleted) return <Tour {...tour} signedIn={state.signedIn} onCompleted={completeTour} />
	if (!state.signedIn) {
		return (
			<WelcomeScreen logoHeight={48} title={t(isNew ? 'onboarding.guide.login.title' : 'onboarding.welcomeBack.title')}>
				<ScreenText>{t(isNew ? 'onboarding.guide.login.body' : 'onboarding.welcomeBack.note')}</ScreenText>
				<SignInPanel withSignUp />
			</WelcomeScreen>
		)
	}
	if (isConsentAnswered === undefined) return <WaitingScreen />
	if (!isConsentAnswered) {
		return (
			<WelcomeScreen logoHeight={56} title={t('telemetry.consent.title')}>
				<ConsentPanel onAnswered={() => setConsentAnswered(true)} />
			</WelcomeScreen>
		)
	}
	return children
}

/** Undefined until it is known. A failure shows the tour rather than locking people out. */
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

/** Undefined until it is known; a failure asks again. */
function useConsentAnswered(isAsked: boolean) {
	const [isAnswered, setAnswered] = useState<boolean>()
	useEffect(() => {
		if (!isAsked) return
		ipcClient.telemetry.getConsent.invoke({}).then(
			(consent) => setAnswered(consent !== null),
			() => setAnswered((known) => known ?? false),
		)
	}, [isAsked])
	return [isAnswered, setAnswered] as const
}
