/*
 * Searches for unused files, offers to move them, and shows the progress while they are moved. One
 * search answers for both settings of the checkbox, so ticking it only picks the other half of
 * `data`. The row takes its form from `progress` first and from `error` second: a stop button
 * while files are moved, a button to search again after a failed search, otherwise the button that
 * moves them. After a move, whether it worked or not, the search runs again so that the numbers
 * fit what is left.
 */
import { useEffect, useState } from 'react'
import { errorText } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { formatBytes } from '../../core/formatBytes'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { Button, Checkbox, confirm, ErrorLine, Progress, toast } from '../../ui'
import { SettingRow } from '../../ui/SettingsPage'

/** Shows how much space unused files take, and moves them to the system's bin. */
export function UnusedFilesRow() {
	const { t, locale } = useLocale()
	const [withRecent, setWithRecent] = useState(false)
	const { data, error, isFetching, refetch } = useAnswer(queryOf(ipcClient.unusedFiles.find))
	// After a failed search this is undefined even if `data` still holds an earlier answer, so the
	// label shows no outdated numbers.
	const found = !error && data ? data[withRecent ? 'all' : 'old'] : undefined
	const sum = { count: (found?.count ?? 0).toLocaleString(locale), size: formatBytes(found?.bytes ?? 0) }
	const progress = useProgress()

	const moving = useAction(async () => {
		const isWanted = await confirm({
			title: t('settings.storage.unused.confirm', sum),
			message: t('settings.storage.unused.confirmNote'),
			confirmLabel: t('settings.storage.unused.button'),
		})
		if (!isWanted) return
		try {
			// Only the choice is sent, not the files that were found. The message below therefore
			// takes its number from the answer and not from `sum`.
			const { moved } = await ipcClient.unusedFiles.move.invoke({ withRecent })
			toast(t('settings.storage.unused.moved', { count: moved.toLocaleString(locale) }), 'success')
			// Not awaited, so the action can end while the search still runs. The button stays
			// busy through `isFetching`.
			void refetch()
		} catch (failure) {
			// `refetch` searches for unused files again. If that fails too, `error` is shown instead of this failure.
			if (!(await refetch()).isError) throw failure
		}
	})
	const failure = error ? errorText(error) : moving.error

	// With 30 of 120 files done the bar stands at 100 * 30 / 120 = 25.
	return (
		<SettingRow
			label={found ? t('settings.storage.unused.found', sum) : t('settings.storage.unused.label')}
			note={
				<div className="grid gap-1.5">
					{!error && t(isFetching && !progress ? 'settings.storage.unused.looking' : 'settings.storage.unused.note')}
					{failure && !isFetching && <ErrorLine>{failure}</ErrorLine>}
					{progress && (
						<div className="flex items-center gap-3 tabular-nums">
							<Progress label={t('settings.storage.unused.button')} value={(100 * progress.done) / progress.total} />
							{progress.done.toLocaleString(locale)}/{progress.total.toLocaleString(locale)}
						</div>
					)}
					{!progress && !error && (
						<Checkbox checked={withRecent} onChange={setWithRecent}>
							{t('settings.storage.unused.withRecent')}
						</Checkbox>
					)}
				</div>
			}
		>
			{progress ? (
				<Button onClick={() => void ipcClient.unusedFiles.stop.invoke()}>{t('settings.storage.unused.stop')}</Button>
			) : error ? (
				<Button busy={isFetching} onClick={() => void refetch()}>
					{t('settings.storage.unused.lookAgain')}
				</Button>
			) : (
				<Button busy={moving.isRunning || isFetching} disabled={found?.count === 0} onClick={() => moving.run()}>
					{t('settings.storage.unused.button')}
				</Button>
			)}
		</SettingRow>
	)
}

/** The progress of moving the files, which continues while the settings are closed. */
function useProgress() {
	// `null` means that no progress is known, and the row then shows its checkbox and its usual
	// button.
	const [progress, setProgress] = useState<{ done: number; total: number } | null>(null)
	useEffect(() => ipcClient.unusedFiles.progress.subscribe(setProgress), [])
	return progress
}
