import { Fragment } from 'react'
import { useLocale } from '../../app/locale'
import { SideTab, SideTabHeading, TabList } from '../../ui'
import { SETTINGS_SECTIONS } from './settingsTabs'

export function SettingsNavigation() {
	const { t } = useLocale()
	return (
		<nav className="w-[204px] shrink-0 overflow-y-auto border-sidebar-border border-r bg-sidebar px-2.5 pt-10 pb-4">
			<TabList aria-label={t('toolbar.settings.tooltip')}>
				{SETTINGS_SECTIONS.filter(({ tabs }) => tabs.length > 0).map(({ heading, tabs }) => (
					<Fragment key={heading}>
						<SideTabHeading>{t(heading)}</SideTabHeading>
						{tabs.map(({ id, label, icon: Icon }) => (
							<SideTab key={id} value={id} icon={<Icon />}>
								{t(label)}
							</SideTab>
						))}
					</Fragment>
				))}
			</TabList>
		</nav>
	)
}
