/*
 * Wraps the screen of a window in the providers for language, theme, accent and sound, and starts
 * what has to run in each window. `UiHosts` sits beside the screen within the same providers.
 */
import { useEffect } from 'react'
import { answerForFiles } from '../core/heldFiles'
import { LocaleProvider } from '../core/locale'
import { SoundManagerProvider } from '../core/sound'
import { AccentProvider, ThemeProvider } from '../core/theme'
import { askBeforeClosing } from '../frame/windows/askBeforeClosing'
import { tellOfUpdate } from '../frame/windows/tellOfUpdate'
import { hostPlugins } from '../plugins/host/hostPlugins'
import { UiHosts } from '../ui'
import { WindowRoleRouter } from './WindowRoleRouter'

/** Every window runs the enabled plugins, and shows what they add to it. */
export function AppRoot() {
	// Passed directly to `useEffect`, so whatever these functions return is their cleanup.
	useEffect(hostPlugins, [])
	useEffect(askBeforeClosing, [])
	useEffect(answerForFiles, [])
	useEffect(tellOfUpdate, [])
	return (
		<LocaleProvider>
			<ThemeProvider>
				<AccentProvider>
					<SoundManagerProvider>
						<WindowRoleRouter />
						<UiHosts />
					</SoundManagerProvider>
				</AccentProvider>
			</ThemeProvider>
		</LocaleProvider>
	)
}
