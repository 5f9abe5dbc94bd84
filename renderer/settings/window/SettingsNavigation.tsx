/*
 * Lists the app's own tabs by section and then those of plugins under a heading of their own. It
 * doesn't know which tab is chosen: a `SideTab` only carries its id, and the `Tabs` around it in
 * `SettingsWindow` holds the choice. The width of the window decides between headings with labels
 * and lines with icons.
 */
import { Plug } from 'lucide-react'
import { Fragment, useSyncExternalStore } from 'react'
import { cn } from '#shared'
import { usePluginUi } from '../../contributions/registries/pluginUiRegistry'
import { type TextKey, useLocale } from '../../core/locale'
import { SideTab, SideTabHeading, TabList } from '../../ui'
import { SETTINGS_SECTIONS } from './settingsTabs'

export function SettingsNavigation() {
	const { t } = useLocale()
	// True up to a width of 640px. `watchWidth` stands outside the component, because React would
	// subscribe anew at each drawing if the function were a new one.
	const isNarrow = useSyncExternalStore(watchWidth, () => narrowWindow.matches)
	const ofPlugins = usePluginUi().listSettingsTabs()
	// `first:hidden` removes the line above the first section, where it would separate nothing.
	const headed = (heading: TextKey) =>
		isNarrow ? <hr className="my-2 first:hidden" /> : <SideTabHeading>{t(heading)}</SideTabHeading>
	return (
		<nav
			className={cn(
				'shrink-0 overflow-y-auto border-sidebar-border border-r bg-sidebar px-2.5 pt-10 pb-4',
				!isNarrow && 'w-[204px]',
			)}
		>
			<TabList aria-label={t('toolbar.settings.tooltip')}>
				{SETTINGS_SECTIONS.filter(({ tabs }) => tabs.length > 0).map(({ heading, tabs }) => (
					<Fragment key={heading}>
						{headed(heading)}
						{tabs.map(({ id, label, icon: Icon }) => (
							<SideTab key={id} value={id} icon={<Icon />} label={t(label)} compact={isNarrow} />
						))}
					</Fragment>
				))}
				{ofPlugins.length > 0 && headed('settings.section.plugins')}
				{ofPlugins.map(({ id, label }) => (
					<SideTab key={id} value={id} icon={<Plug />} label={String(label)} compact={isNarrow} />
				))}
			</TabList>
		</nav>
	)
}

/** In a narrow window the panels need the space, so the tabs show only icons. */
const narrowWindow = matchMedia('(max-width: 640px)')

function watchWidth(changed: () => void): () => void {
	narrowWindow.addEventListener('change', changed)
	return () => narrowWindow.removeEventListener('change', changed)
}
