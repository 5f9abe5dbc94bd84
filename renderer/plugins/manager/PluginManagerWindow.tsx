/*
 * Frames the manager's tabs and decides which of them are mounted. The chosen tab comes from the
 * manager view, so other code can switch it too. A tab's content is mounted on the first visit and
 * then only hidden, and `isShown` tells it whether it is in front.
 */
import { useEffect, useState } from 'react'
import { useLocale } from '../../core/locale'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { Tab, TabList, TabPanel, Tabs } from '../../ui'
import { followRefreshes, usePlugins } from './installedPlugins'
import { MANAGER_TABS } from './managerTabs'
import { showManagerTab, useManagerView } from './managerView'

/** Where people find plugins and themes, install them, and switch them on and off. */
export function PluginManagerWindow() {
	const { t } = useLocale()
	const { tabId } = useManagerView()
	const [visited, setVisited] = useState<ReadonlySet<string>>(new Set())
	const count = usePlugins()?.filter(({ isOn }) => isOn).length ?? 0
	// Passed as the effect itself, so a function that it returns is run as cleanup when the
	// window's component unmounts.
	useEffect(followRefreshes, [])
	// Set during rendering, so that a new tab has its content at once. The `has` test is
	// essential, as without it every render would cause another.
	if (!visited.has(tabId)) setVisited(new Set([...visited, tabId]))

	return (
		<Tabs value={tabId} onChange={showManagerTab} className="h-full">
			<ToolWindow
				title={t('pluginManager.title')}
				badge={t('pluginManager.realRuntime')}
				subtitle={t('pluginManager.subtitle')}
				tools={
					<TabList aria-label={t('pluginManager.title')}>
						{MANAGER_TABS.map(({ id, label }) => (
							<Tab key={id} value={id}>
								{t(label, { count })}
							</Tab>
						))}
					</TabList>
				}
				footer={
					<>
						<span aria-hidden className="size-2 animate-pulse rounded-full bg-success" />
						<span className="text-muted-foreground text-xs">{t('pluginManager.runtimeActive')}</span>
					</>
				}
			>
				{MANAGER_TABS.filter(({ id }) => visited.has(id)).map(({ id, Content }) => (
					// Each tab scrolls separately, so it keeps its scroll position.
					<TabPanel
						key={id}
						value={id}
						forceMount
						className="-m-5 h-[calc(100%+2.5rem)] overflow-y-auto p-5 data-[state=inactive]:hidden"
					>
						<Content isShown={id === tabId} />
					</TabPanel>
				))}
			</ToolWindow>
		</Tabs>
	)
}
