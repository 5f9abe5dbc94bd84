export type OnboardingStep = 'welcome' | 'sample' | 'key' | 'ollama' | 'login' | 'done'

const ONBOARDING_STEPS: OnboardingStep[] = ['welcome', 'sample', 'key', 'ollama', 'login', 'done']

/** The tour's steps; the local model has one only when a model server was found. */
export const stepsOfTour = (hasLocalModel: boolean): OnboardingStep[] =>
	ONBOARDING_STEPS.filter((step) => step !== 'ollama' || hasLocalModel)

/** The next or the previous step. At either end of the tour, the step itself. */
export function moveStep(steps: OnboardingStep[], from: OnboardingStep, by: 1 | -1): OnboardingStep {
	const index = steps.indexOf(from)
	return (index >= 0 && steps[index + by]) || from
}
