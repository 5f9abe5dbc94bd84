/*
 * Replaces the settings window with another one: a click opens the window named by `opens` and
 * closes this one.
 */
import { closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { openWindow, type WindowRole } from '../../frame/windows/openWindow'
import { Button } from '../../ui'
import { SettingRow, SettingsGroup, SettingsPage } from '../../ui/SettingsPage'

interface WindowLinkProps {
	opens: WindowRole
	/**
	 * This and the texts below are shown as they are, so the caller has to translate them.
	 */
	title: string
	label: string
	note: string
	button: string
}

/** A panel with a button that opens the window for these settings. */
export function WindowLink({ opens, title, label, note, button }: WindowLinkProps) {
	const open = () => {
		// Comes before closing, because this code runs in the window that closes.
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
