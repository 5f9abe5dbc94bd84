import { closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { openWindow, type WindowRole } from '../../frame/windows/openWindow'
import { Button } from '../../ui'
import { SettingRow, SettingsGroup, SettingsPage } from '../../ui/SettingsPage'

interface WindowLinkProps {
	opens: WindowRole
	title: string
	label: string
	note: string
	button: string
}

/** A panel that leads to the window where the rest is set. */
export function WindowLink({ opens, title, label, note, button }: WindowLinkProps) {
	const open = () => {
		openWindow(opens)
		closeRoleWindow()
	}
	return (
		<SettingsPage title={title}>
			<SettingsGroup>
				<SettingRow label={label} note={note}>
					<Button onClick={open}>{button}</Button>
				</SettingRow>
			</SettingsGroup>
		</SettingsPage>
	)
}
