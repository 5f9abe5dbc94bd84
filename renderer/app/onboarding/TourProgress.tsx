/*
 * Draws the footer of the tour: the skip button, a dot for each step and the count. It keeps no
 * state, and the dots and the count follow from the step's index in `steps`.
 */
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { Button } from '../../ui'
import type { OnboardingStep } from './steps'

export interface TourProgressProps {
	steps: OnboardingStep[]
	step: OnboardingStep
	isSkipping: boolean
	onSkip(): void
}

/** How far the tour has come, and the way out of it. */
export function TourProgress({ steps, step, isSkipping, onSkip }: TourProgressProps) {
	const { t } = useLocale()
	// Counts from zero: of five steps, 'login' has index 3, which gives three passed dots, a wide
	// one and "4 / 5".
	const position = steps.indexOf(step)
	return (
		<div className="mt-6 grid grid-cols-[1fr_auto_1fr] items-center text-muted-foreground text-xs">
			<Button
				look="quiet"
				size="sm"
				className="-ml-2 justify-self-start text-muted-foreground"
				busy={isSkipping}
				onClick={onSkip}
			>
				{t('onboarding.guide.skip')}
			</Button>
			<div aria-hidden className="flex gap-1.5">
				{steps.map((each, index) => (
					<span
						key={each}
						className={cn(
							'h-1.5 rounded-full transition-[width] duration-200',
							index === position ? 'w-6 bg-primary' : 'w-1.5',
							index < position && 'bg-primary/45',
							index > position && 'bg-foreground/15',
						)}
					/>
				))}
			</div>
			<span className="justify-self-end tabular-nums">
				{position + 1} / {steps.length}
			</span>
		</div>
	)
}
