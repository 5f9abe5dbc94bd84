import { useEffect } from 'react'
import { CanvasStudio } from '../../canvas'
import { followRuns, registerNodes } from '../../nodes'
import { OnboardingGate } from '../onboarding'

registerNodes()

export function MainWindow() {
	useEffect(followRuns, [])
	return (
		<OnboardingGate>
			<CanvasStudio />
		</OnboardingGate>
	)
}
