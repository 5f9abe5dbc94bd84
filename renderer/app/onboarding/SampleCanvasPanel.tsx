/*
 * Asks the main process to put the sample on the canvas, in the user's language. The parent keeps
 * the result: it hears of it through `onSeeded` and hands it back as `isSeeded`, which disables
 * the button.
 */
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { Button, ErrorLine } from '../../ui'
import { ScreenText } from './WelcomeScreen'

export function SampleCanvasPanel({ isSeeded, onSeeded }: { isSeeded: boolean; onSeeded(): void }) {
	const { t, locale } = useLocale()
	const { run, isRunning, error } = useAction(async () => {
		await ipcClient.onboarding.seedSampleCanvas.invoke({ locale })
		// A rejected call never gets here, so the button stays enabled for another try.
		onSeeded()
	})
	return (
		<>
			<ScreenText>{t('onboarding.guide.sample.body')}</ScreenText>
			<Button look="primary" size="lg" busy={isRunning} disabled={isSeeded} autoFocus onClick={run}>
				{isSeeded ? t('onboarding.guide.sample.seeded') : t('onboarding.guide.sample.seed')}
			</Button>
			{error && <ErrorLine boxed>{error}</ErrorLine>}
		</>
	)
}
