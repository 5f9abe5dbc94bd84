import { X } from 'lucide-react'
import { Suspense, useEffect, useState } from 'react'
import { Drawn, PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import { usePluginUi } from '../../contributions/registries/pluginUiRegistry'
import { useLocale } from '../../core/locale'
import { closeOnEscape, closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { askedTab } from '../../frame/windows/openSettings'
import { announceSettingsEnd } from '../../frame/windows/settingsLeft'
import { IconButton, TabPanel, Tabs } from '../../ui'
import { SettingsNavigation } from './SettingsNavigation'
import { SETTINGS_SECTIONS } from './settingsTabs'

const TABS = SETTINGS_SECTIONS.flatMap((section) => section.tabs)

/** The settings window: the tabs at the side, and the panel of the chosen tab beside them. */
export function SettingsWindow() {
	const { t } = useLocale()
	const [tabId, setTabId] = useState(requestedTab)
	const ofPlugins = usePluginUi().listSettingsTabs()
	// A plugin's tab disappears when the plugin is disabled.
	const shownId = [...TABS, ...ofPlugins].some(({ id }) => id === tabId) ? tabId : TABS[0]!.id
	useEffect(() => {
		document.title = t('settings.windowTitle')
	}, [t])
	useEffect(closeOnEscape, [])
	useEffect(leaveFieldAtEnd, [])
	useEffect(announceSettingsEnd, [])

	return (
		<Tabs value={shownId} onChange={setTabId} orientation="vertical" className="flex h-full">
			<SettingsNavigation />
			<main className="min-w-0 flex-1 overflow-y-auto text-pretty pt-10 pr-8 pb-8 pl-7 [scrollbar-gutter:stable] max-[640px]:pl-5">
				<IconButton
					label={t('settings.close')}
					shortcut="Esc"
					onClick={closeRoleWindow}
					className="fixed top-2.5 right-3 z-10 bg-background"
				>
					<X />
				</IconButton>
				{TABS.map(({ id, Panel }) => (
					<TabPanel key={id} value={id}>
						<Suspense>
							<Panel />
						</Suspense>
					</TabPanel>
				))}
				{ofPlugins.map((tab) => (
					<TabPanel key={tab.id} value={tab.id}>
						<PluginErrorBoundary pluginName={String(tab.label)} source={tab.id}>
							<Drawn render={() => tab.render()} />
						</PluginErrorBoundary>
					</TabPanel>
				))}
			</main>
		</Tabs>
	)
}

/** Read only once, because the page is loaded again if another tab is asked for. */
function requestedTab(): string {
	const asked = askedTab()
	const wanted = asked === 'web_accounts' ? 'ai_providers' : asked
	return TABS.find((tab) => tab.id === wanted)?.id ?? 'about'
}

/** Removes the focus when the window closes, because a field stores its text when it loses the focus. */
function leaveFieldAtEnd(): () => void {
	const leaveField = () => {
		if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
	}
	window.addEventListener('pagehide', leaveField)
	return () => window.removeEventListener('pagehide', leaveField)
}
