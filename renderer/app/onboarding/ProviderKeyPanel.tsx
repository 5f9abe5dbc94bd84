import { BookOpen } from 'lucide-react'
import { useEffect, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { openInBrowser } from '../../frame/openInBrowser'
import { SignInChoices } from '../../frame/SignInChoices'
import { onMendedInSettings } from '../../frame/windows/settingsLeft'
import { wayToMend } from '../../frame/windows/wayToMend'
import { Button, ErrorLine } from '../../ui'
import { ScreenText } from './WelcomeScreen'

interface ProviderKeyPanelProps {
	openProviderSettings?: () => void
	/** Called if the user can make pictures, texts or films after closing the settings, or has signed in at a site. */
	onReady(): void
}

/** Explains where to get a vendor's key and where to enter it. */
export function ProviderKeyPanel({ openProviderSettings, onReady }: ProviderKeyPanelProps) {
	const { t, locale } = useLocale()
	const [obstacle, setObstacle] = useState<string>()
	useEffect(() => {
		const findProvider = async () => {
			const { isReady, obstacle } = await ipcClient.routes.readiness.invoke()
			setObstacle(obstacle)
			if (!isReady) throw new Error(obstacle)
		}
		// Called at once too, so that the obstacle is shown again when the user comes back to this step.
		findProvider().catch(() => {})
		return onMendedInSettings(findProvider, onReady)
	}, [onReady])
	const webBaseUrl = globalThis.pageBridge?.webBaseUrl
	const openGuide = () => openInBrowser(`${webBaseUrl}/${locale === 'en-US' ? 'en/' : ''}docs/#guide-models`)
	return (
		<>
			<ScreenText>{t('onboarding.guide.key.body')}</ScreenText>
			{obstacle && <ErrorLine boxed>{obstacle}</ErrorLine>}
			<div className="grid gap-2">
				{openProviderSettings && (
					<Button look="primary" size="lg" onClick={wayToMend(obstacle) ?? openProviderSettings}>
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
			<SignInChoices onSignedIn={onReady} />
		</>
	)
}
