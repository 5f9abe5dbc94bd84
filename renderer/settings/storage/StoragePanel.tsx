/*
 * Puts the storage settings on one page: a fixed mark for automatic saving, the path of the data
 * folder, the row for unused files and the button that clears the active canvas. Clearing passes
 * two questions, first the one asked here and then the one in `clearActiveCanvas`. The settings
 * close only when that function reports that the canvas was cleared and saved.
 */
import { CircleCheck } from 'lucide-react'
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { CopyButton } from '../../frame/CopyButton'
import { closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { Button, confirm, ErrorLine } from '../../ui'
import { SettingRow, SettingsGroup, SettingsPage } from '../../ui/SettingsPage'
import { clearActiveCanvas } from './clearActiveCanvas'
import { UnusedFilesRow } from './UnusedFilesRow'

export function StoragePanel() {
	const { t } = useLocale()
	// Undefined until the answer has arrived. The row then shows no path and leaves out the copy
	// button.
	const dataFolder = useAnswer(queryOf(ipcClient.system.getAppInfo)).data?.dataFolder
	const resetting = useAction(async () => {
		const isWanted = await confirm({
			title: t('settings.storage.clearCanvas.confirm'),
			confirmLabel: t('settings.storage.clearCanvas.button'),
			danger: true,
		})
		// After a no to the first question `clearActiveCanvas` isn't called, so the second one
		// doesn't appear. A no to the second makes it return false, and the window stays open.
		if (isWanted && (await clearActiveCanvas())) closeRoleWindow()
	})
	return (
		<SettingsPage title={t('settings.storage.title')}>
			<SettingsGroup>
				{/* No switch: work that is not saved would be lost with the first power cut. */}
				<SettingRow label={t('settings.storage.autoSave.label')} note={t('settings.storage.autoSave.note')}>
					<CircleCheck aria-hidden className="text-success-ink" />
				</SettingRow>
				<SettingRow
					label={t('settings.storage.dataFolder.label')}
					note={
						<>
							{t('settings.storage.dataFolder.note')}
							<div className="mt-1 select-text break-all text-foreground">{dataFolder}</div>
						</>
					}
				>
					{dataFolder && <CopyButton look="outline" size="md" text={dataFolder} />}
				</SettingRow>
				<UnusedFilesRow />
				<SettingRow
					label={t('settings.storage.clearCanvas.label')}
					note={
						<>
							{t('settings.storage.clearCanvas.note')}
							{resetting.error && <ErrorLine className="mt-1.5">{resetting.error}</ErrorLine>}
						</>
					}
				>
					<Button look="danger" busy={resetting.isRunning} onClick={() => resetting.run()}>
						{t('settings.storage.clearCanvas.button')}
					</Button>
				</SettingRow>
			</SettingsGroup>
		</SettingsPage>
	)
}
