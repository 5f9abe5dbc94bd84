import { BookOpen } from 'lucide-react'
import { Button } from '../../ui'
import { ipcClient } from '../ipcClient'
import { useLocale } from '../locale'
import { ScreenText } from './WelcomeScreen'

/** Where keys come from and where they go. */
export function ProviderKeyPanel({ openProviderSettings }: { openProviderSettings?: () => void }) {
	const { t, locale } = useLocale()
	const webBaseUrl = globalThis.pageBridge?.webBaseUrl
	const openGuide = () => {
		const url = `${webBaseUrl}/${locale === 'en-US' ? 'en/' : ''}docs/#guide-models`
		ipcClient.system.openExternal.invoke({ url }).catch(() => {})
	}
	return (
		<>
			<ScreenText>{t('onboarding.guide.key.body')}</ScreenText>
			<div className="grid gap-2">
				{openProviderSettings && (
					<Button look="primary" size="lg" onClick={openProviderSettings}>
						{t('onboarding.guide.key.openSettings')}
					</Button>
				)}
				{webBaseUrl && (
					<Button size="lg" onClick={openGuide}>
						<BookOpen />
						{t('onboarding.guide.key.docs')}
					</Button>
				)}
			</div>
		</>
	)
}
