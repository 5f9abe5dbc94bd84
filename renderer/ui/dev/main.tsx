import '../../app/styles.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { LocaleProvider } from '../../app/locale'
import { UiHosts } from '..'
import { KitPage } from './KitPage'

createRoot(document.getElementById('root')!).render(
	<StrictMode>
		<LocaleProvider>
			<KitPage />
			<UiHosts />
		</LocaleProvider>
	</StrictMode>,
)
