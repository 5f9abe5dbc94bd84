import type { ComponentType } from 'react'
import { CanvasStudio } from '../../canvas'
import { OnboardingGate } from '../onboarding'

/** Read once: a page that gets another query is loaded anew. */
const query = new URLSearchParams(location.search)

/** The screen of each secondary window. A role is offered to people from the day it has its line here. */
const roleScreens: Partial<Record<string, ComponentType>> = {}

const MainWindow = () => (
	<OnboardingGate>
		<CanvasStudio />
	</OnboardingGate>
)

export function WindowRoleRouter() {
	const Screen = roleScreens[query.get('window') ?? ''] ?? MainWindow
	return <Screen />
}
