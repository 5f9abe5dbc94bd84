import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { type TextKey, useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { Button, ErrorLine } from '../../ui'
import { LocalModelPanel } from './LocalModelPanel'
import { ProviderKeyPanel } from './ProviderKeyPanel'
import { SampleCanvasPanel } from './SampleCanvasPanel'
import { SignInPanel } from './SignInPanel'
import { moveStep, type OnboardingStep, stepsOfTour } from './steps'
import { TourProgress } from './TourProgress'
import { useLocalModels } from './useLocalModels'
import { ScreenText, WelcomeScreen } from './WelcomeScreen'

export interface TourOptions {
	/** Opens the settings where providers get their keys. Without it the tour only explains them. */
	openProviderSettings?: () => void
	/** Called when the sample was put on the canvas. */
	onSeeded?: () => void
}

interface TourProps extends TourOptions {
	signedIn: boolean
	onCompleted(): void
}

interface Screen {
	logoHeight?: number
	title: TextKey
	body: ReactNode
	/** How the button "Continue" looks. Steps without it go on when the user has done what they ask for. */
	next?: 'primary' | 'outline'
}

/** Leads a new user from the first start to the canvas. */
export function Tour({ signedIn, onCompleted, openProviderSettings, onSeeded }: TourProps) {
	const { t } = useLocale()
	const steps = stepsOfTour(useLocalModels().data?.present ?? false)
	const [step, setStep] = useState<OnboardingStep>('welcome')
	const [isSeeded, setSeeded] = useState(false)
	const [localAnswer, setLocalAnswer] = useState<string>()
	const finish = useAction(async () => {
		await ipcClient.onboarding.complete.invoke({})
		onCompleted()
	})

	useEffect(() => {
		if (!signedIn) return
		if (step === 'login') setStep('done')
		// The user gets in even if the tour can't be stored as completed. The tour then appears again at the next start.
		if (step === 'done') ipcClient.onboarding.complete.invoke({}).then(onCompleted, onCompleted)
	}, [signedIn, step, onCompleted])

	const goOn = useCallback(() => setStep(moveStep(steps, step, 1)), [steps, step])
	const screens: Record<OnboardingStep, Screen> = {
		welcome: {
			logoHeight: 72,
			title: 'onboarding.welcome.title',
			body: <ScreenText>{t('onboarding.welcome.tagline')}</ScreenText>,
			next: 'primary',
		},
		sample: {
			title: 'onboarding.guide.sample.title',
			body: (
				<SampleCanvasPanel
					isSeeded={isSeeded}
					onSeeded={() => {
						setSeeded(true)
						onSeeded?.()
						goOn()
					}}
				/>
			),
			next: isSeeded ? 'primary' : 'outline',
		},
		key: {
			title: 'onboarding.guide.key.title',
			body: <ProviderKeyPanel openProviderSettings={openProviderSettings} onReady={goOn} />,
			next: openProviderSettings ? 'outline' : 'primary',
		},
		ollama: {
			title: 'onboarding.guide.ollama.title',
			body: <LocalModelPanel answer={localAnswer} onAnswer={setLocalAnswer} />,
			next: localAnswer === undefined ? 'outline' : 'primary',
		},
		login: {
			logoHeight: 56,
			title: 'onboarding.guide.login.title',
			body: (
				<>
					<ScreenText>{t('onboarding.guide.login.body')}</ScreenText>
					<SignInPanel withSignUp />
				</>
			),
		},
		done: {
			logoHeight: 56,
			title: 'onboarding.guide.done.title',
			body: (
				<>
					<ScreenText>{t('onboarding.guide.done.body')}</ScreenText>
					<Button look="primary" size="lg" busy={finish.isRunning} onClick={finish.run}>
						{t('onboarding.guide.done.enter')}
					</Button>
				</>
			),
		},
	}
	const { logoHeight, title, body, next } = screens[step]
	const hasBack = step !== 'welcome' && step !== 'done'
	return (
		<WelcomeScreen
			key={step}
			logoHeight={logoHeight}
			title={t(title)}
			ways={
				<>
					{hasBack && (
						<Button size="lg" onClick={() => setStep(moveStep(steps, step, -1))}>
							{t('onboarding.back')}
						</Button>
					)}
					{next && (
						<Button
							// Makes a new button when `next` changes, because only a new button takes the focus.
							key={next}
							look={next}
							size="lg"
							className="ml-auto min-w-24"
							autoFocus={next === 'primary'}
							onClick={goOn}
						>
							{t('onboarding.next')}
						</Button>
					)}
				</>
			}
			footer={<TourProgress steps={steps} step={step} isSkipping={finish.isRunning} onSkip={finish.run} />}
		>
			{body}
			{finish.error && <ErrorLine boxed>{finish.error}</ErrorLine>}
		</WelcomeScreen>
	)
}
