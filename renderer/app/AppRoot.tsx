import { useEffect } from 'react'
import { hostPlugins } from '../plugins/host/hostPlugins'
import { UiHosts } from '../ui'
import { LocaleProvider } from './locale'
import { SoundManagerProvider } from './sound'
import { AccentProvider, ThemeProvider } from './theme'
import { WindowRoleRouter } from './windows/WindowRoleRouter'

/** Every window runs the enabled plugins, and shows what they add to it. */
export function AppRoot() {
	useEffect(hostPlugins, [])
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
