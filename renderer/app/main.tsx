import './styles.css'
import { createRoot } from 'react-dom/client'
import { offerGlobal } from '../plugins/sdk/offerGlobal'
import { AppRoot } from './AppRoot'
import { reportUncaughtErrors } from './errorReport'
import { startInterfaceSettings } from './interfaceSettings'
import { TopErrorBoundary } from './TopErrorBoundary'
import { startAccent, startTheme } from './theme'
import { loadScreen } from './windows/WindowRoleRouter'

startTheme()
// It steps back for a plugin theme, so it needs to know which theme is on.
startAccent()
startInterfaceSettings()
offerGlobal()

const root = document.getElementById('root')
if (!root) throw new Error('The page has no root element')
reportUncaughtErrors()
void loadScreen().then(() => {
	createRoot(root).render(
		<TopErrorBoundary>
			<AppRoot />
		</TopErrorBoundary>,
	)
	// The bridge takes its loading indicator away when it hears this.
	window.postMessage({ payload: 'removeLoading' }, '*')
})
