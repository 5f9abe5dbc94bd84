import { UiHosts } from '../ui'
import { LocaleProvider } from './locale'
import { WindowRoleRouter } from './WindowRoleRouter'

export const AppRoot = () => (
	<LocaleProvider>
		<WindowRoleRouter />
		<UiHosts />
	</LocaleProvider>
)
