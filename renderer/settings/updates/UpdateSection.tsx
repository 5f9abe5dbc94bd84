/*
 * Turns the state of `useAutoUpdate` into a status text, a button, a progress bar and the message
 * of an error. `UpdateSection` calls the hook once and hands the same object to `useStatusText`
 * and `ActionButton`, so text and button belong to the same state. Both go through their
 * conditions in a fixed order, and the first that fits decides.
 */
import { reasonText } from '#shared'
import { translateReason, useLocale } from '../../core/locale'
import { Button, Progress } from '../../ui'
import { type AutoUpdate, useAutoUpdate } from './useAutoUpdate'

/** The installed version, whether there is a newer one, and the button for the next step. */
export function UpdateSection({ version }: { version?: string }) {
	const { locale } = useLocale()
	const update = useAutoUpdate()
	const { percent, updateError } = update
	// Also the key of the inner span, so a new text mounts a new element and fades in again. The
	// outer `aria-live` element stays in place.
	const status = useStatusText(update)
	return (
		<section className="grid gap-3">
			<div className="flex items-center justify-between gap-6">
				<div className="grid gap-0.5">
					<span aria-live="polite" className="font-medium">
						<span key={status} className="animate-fade-in">
							{status}
						</span>
					</span>
					<span className="select-text font-mono text-muted-foreground text-xs tabular-nums">{version ?? '…'}</span>
				</div>
				<ActionButton {...update} />
			</div>
			{percent > 0 && <Progress label={status} value={percent} />}
			{updateError && (
				<p className="select-text whitespace-pre-wrap break-words text-muted-foreground text-xs">
					{translateReason(updateError.message, locale)}
				</p>
			)}
		</section>
	)
}

/** These messages only say that the app can't update itself, so the status doesn't call them a failure. */
const HARMLESS_MESSAGES = [reasonText('notPackaged'), reasonText('updatedByHand')]

function useStatusText(update: AutoUpdate): string {
	const { updateError, checking, percent, installing, updateAvailable, versionInfo } = update
	const { t } = useLocale()
	const newVersion = { version: versionInfo?.newVersion ?? '' }
	if (updateError && !HARMLESS_MESSAGES.includes(updateError.message)) return t('settings.about.update.failed')
	if (checking) return t('settings.about.update.checking')
	// Has to come before the tests of `percent`, which is still 100 during the installation.
	// Otherwise the text would stay at the finished download.
	if (installing) return t('settings.about.update.installing')
	if (percent >= 100) return t('settings.about.update.downloaded')
	if (percent > 0) return t('settings.about.update.downloading', newVersion)
	if (updateAvailable) return t('settings.about.update.available', newVersion)
	// With a status that offers no update the app is up to date. Without any status the text only
	// names the installed version.
	return versionInfo ? t('settings.about.update.uptodate') : t('settings.about.update.current')
}

function ActionButton({ percent, installing, updateAvailable, checking, check, download, install }: AutoUpdate) {
	const { t } = useLocale()
	if (percent >= 100) {
		return (
			<Button look="primary" busy={installing} onClick={install}>
				{t('settings.about.update.install')}
			</Button>
		)
	}
	// During a check this is skipped, so the busy check button below goes with the status text. At
	// 40 percent the download button stays, but busy.
	if (updateAvailable && !checking) {
		return (
			<Button look="primary" busy={percent > 0} onClick={download}>
				{t('settings.about.update.download')}
			</Button>
		)
	}
	// Disabled during a download, because `check` sets `percent` back to 0.
	return (
		<Button busy={checking} disabled={percent > 0} onClick={() => void check()}>
			{t('settings.about.update.button')}
		</Button>
	)
}
