/*
 * Mounts the kit's page by itself. Theme and accent are started before the first render, and
 * `UiHosts` shares the page's providers.
 */
import '../styles.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { LocaleProvider } from '../../core/locale'
import { AccentProvider, startAccent, startTheme, ThemeProvider } from '../../core/theme'
import { UiHosts } from '..'
import { KitPage } from './KitPage'

startTheme()
startAccent()
createRoot(document.getElementById('root')!).render(
	<StrictMode>
		<LocaleProvider>
			<ThemeProvider>
				<AccentProvider>
					<KitPage />
					<UiHosts />
				</AccentProvider>
			</ThemeProvider>
		</LocaleProvider>
	</StrictMode>,
)
