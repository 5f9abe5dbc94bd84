import '../ui/styles.css'
import { createRoot } from 'react-dom/client'
import { reportUncaughtErrors } from '../core/errorReport'
import { startInterfaceSettings } from '../core/interfaceSettings'
import { tellLocale } from '../core/locale'
import { TopErrorBoundary } from '../core/TopErrorBoundary'
import { startAccent, startTheme } from '../core/theme'
import { offerGlobal } from '../plugins/sdk/offerGlobal'
import { AppRoot } from './AppRoot'
import { loadScreen } from './WindowRoleRouter'

startTheme()
// Called after `startTheme`, because the user's accent colour isn't used while a plugin's theme is on.
startAccent()
startInterfaceSettings()
tellLocale()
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
	// `showLoadingIndicator` in `main/shell/` removes its spinner when it gets this message.
	window.postMessage({ payload: 'removeLoading' }, '*')
})
