import { UiHosts } from '../ui'
import { LocaleProvider } from './locale'
import { SoundManagerProvider } from './sound'
import { AccentProvider, ThemeProvider } from './theme'
import { WindowRoleRouter } from './windows/WindowRoleRouter'

export const AppRoot = () => (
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
