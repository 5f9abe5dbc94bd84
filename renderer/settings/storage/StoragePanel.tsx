import { CircleCheck } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { Button, confirm, ErrorLine } from '../../ui'
import { SettingRow, SettingsGroup, SettingsPage } from '../../ui/SettingsPage'
import { clearActiveCanvas } from './clearActiveCanvas'

export function StoragePanel() {
	const { t } = useLocale()
	const resetting = useAction(async () => {
		const isWanted = await confirm({
			title: t('settings.storage.clearCanvas.confirm'),
			confirmLabel: t('settings.storage.clearCanvas.button'),
			danger: true,
		})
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
