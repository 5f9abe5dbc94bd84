/*
 * Shows the canvas behind the onboarding gate, and starts the effects of the nodes when the window
 * mounts.
 */
import { useEffect } from 'react'
import { CanvasStudio } from '../../canvas'
import { followRuns, promptOnEnter, registerNodes } from '../../nodes'
import { OnboardingGate } from '../onboarding'
import { openSettings } from './openSettings'

// Runs at import, before the canvas can render.
registerNodes()

const openProviderSettings = () => openSettings('ai_providers')

export function MainWindow() {
	useEffect(followRuns, [])
	useEffect(promptOnEnter, [])
	return (
		<OnboardingGate openProviderSettings={openProviderSettings}>
			<CanvasStudio />
		</OnboardingGate>
	)
}
