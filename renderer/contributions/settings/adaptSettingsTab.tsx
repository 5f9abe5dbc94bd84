/*
 * Turns a tab as a plugin registers it into one that the settings window can show. A tab that
 * describes its rows is wrapped in the lazily loaded view, and one with its own `render` is passed
 * on as it is. Anything else becomes a tab that shows an error.
 */
import { lazy, Suspense } from 'react'
import { ErrorLine } from '../../ui'
import type { PluginSettingsTab, ShownSettingsTab } from './settingsTab'

/** Loaded only when needed, because only the settings window ever shows it. */
const PluginSettingsTabView = lazy(async () => ({
	default: (await import('./PluginSettingsTabView')).PluginSettingsTabView,
}))

export function adaptSettingsTab(tab: PluginSettingsTab): ShownSettingsTab {
	const { icon, render } = tab
	if (typeof tab.getSettingDefinitions === 'function') {
		const id = tab.id || 'plugin-settings'
		const view = () => (
			<Suspense>
				<PluginSettingsTabView key={id} tab={tab} />
			</Suspense>
		)
		return { id, label: tab.label || id, icon, render: view }
	}
	// No fallback is filled in here, so `register` throws for such a tab if it has no id.
	if (typeof render === 'function') return tab as ShownSettingsTab
	console.error('[plugin-host] Malformed settings tab registered: no getSettingDefinitions() or render() found.', tab)
	const id = tab.id || 'unknown-plugin-tab'
	const malformed = () => (
		<ErrorLine
			boxed
		>{`Error: Plugin settings tab "${id}" is malformed. Please report this to the plugin author.`}</ErrorLine>
	)
	return { id, label: tab.label || 'Unknown Plugin', icon, render: malformed }
}
