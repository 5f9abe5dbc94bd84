import type { ReactNode } from 'react'
import { ErrorLine } from '../../ui'
import { SettingRow } from '../../ui/SettingsPage'
import type { SettingItem } from './settingsTab'

/** One setting: what it is called at the left, its control at the right, what is wrong below. */
export const Row = ({ item, error, children }: { item: SettingItem; error?: string; children?: ReactNode }) => (
	<div>
		<SettingRow label={item.name} note={item.desc}>
			{children && <div className="w-64 max-w-1/2 shrink-0 [&>[role=switch]]:ml-auto">{children}</div>}
		</SettingRow>
		{error && <ErrorLine className="px-4 pb-3">{error}</ErrorLine>}
	</div>
)
