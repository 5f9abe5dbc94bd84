/*
 * Saves the user's answer to the statistics question and reports back once it is stored. Both
 * buttons run the same action, one with false and one with true, so a refusal is saved just like a
 * consent.
 */
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { Button, ErrorLine } from '../../ui'
import { ScreenText } from './WelcomeScreen'

/** Asks whether the app may send anonymous statistics. Nothing is sent before the user has answered. */
export function ConsentPanel({ onAnswered }: { onAnswered(): void }) {
	const { t } = useLocale()
	// `onAnswered` comes after the awaited save. If that fails, it is not called, so the panel is
	// not left and the error appears under the buttons.
	const { run, isRunning, error } = useAction(async (consented: boolean) => {
		await ipcClient.telemetry.setConsent.invoke({ consented })
		onAnswered()
	})
	return (
		<>
			<ScreenText>{t('telemetry.consent.body')}</ScreenText>
			<div className="flex justify-end gap-2">
				<Button size="lg" disabled={isRunning} onClick={() => run(false)}>
					{t('telemetry.consent.deny')}
				</Button>
				<Button look="primary" size="lg" busy={isRunning} onClick={() => run(true)}>
					{t('telemetry.consent.allow')}
				</Button>
			</div>
			{error && <ErrorLine boxed>{error}</ErrorLine>}
		</>
	)
}
