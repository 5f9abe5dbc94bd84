/*
 * Keeps in one JSON file whether the user has completed the onboarding.
 */
import { readJsonValue, writeJsonFile } from '../../core/jsonFile'
import { onboardingFile } from '../../core/paths'

export interface OnboardingState {
	completed: boolean
}

export async function readOnboardingState(): Promise<OnboardingState> {
	const stored = (await readJsonValue(onboardingFile)) as { completed?: unknown } | null
	// A missing file value, `null` or anything but `true` reads as not completed.
	return { completed: stored?.completed === true }
}

export async function completeOnboarding(): Promise<OnboardingState> {
	await writeJsonFile(onboardingFile, { completed: true, completedAt: Date.now() })
	return { completed: true }
}
