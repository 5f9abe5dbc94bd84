import { Search, X } from 'lucide-react'
import { type ComponentType, type ReactNode, useRef } from 'react'
import { create } from 'zustand'
import { type TextKey, useLocale } from '../../core/locale'
import { IconButton, Input, Tab, TabList, TabPanel, Tabs } from '../../ui'
import { CloudAssets } from '../cloud/CloudAssets'
import { PluginEntityTab } from './PluginEntityTab'
import { OwnStyles, StylePlaza } from './styleTabs'

export interface LibraryTabProps {
	isShown: boolean
	/** The text in the search field. Empty while the tab is hidden. */
	query: string
	onClearQuery(): void
}

interface LibraryTab {
	id: string
	label: TextKey
	searchPlaceholder: TextKey
	/** Stays mounted while another tab is shown, so that it keeps its state. */
	Content: ComponentType<LibraryTabProps>
}

const TABS: readonly LibraryTab[] = [
	{
		id: 'plaza',
		label: 'assetLibrary.tabs.plaza',
		searchPlaceholder: 'assetLibrary.search.placeholder.style',
		Content: StylePlaza,
	},
	{
		id: 'mine',
		label: 'assetLibrary.tabs.mine',
		searchPlaceholder: 'assetLibrary.search.placeholder.style',
		Content: OwnStyles,
	},
	{
		id: 'cloud',
		label: 'assetLibrary.tabs.cloud',
		searchPlaceholder: 'assetLibrary.search.placeholder.cloud',
		Content: CloudAssets,
	},
	{
		id: 'plugins',
		label: 'assetLibrary.tabs.plugins',
		searchPlaceholder: 'assetLibrary.search.placeholder.plugins',
		Content: PluginEntityTab,
	},
]

/** Kept while the library is closed, so that the user finds it as before. */
const useLibraryView = create(() => ({ tabId: TABS[0]!.id, query: '' }))
const search = (query: string) => useLibraryView.setState({ query })

interface LibraryTabsProps {
	onClose(): void
	/** Shown before the close button. */
	controls?: ReactNode
}

/** The content of the library, with a tab for each kind. */
export function LibraryTabs({ onClose, controls }: LibraryTabsProps) {
	const { t } = useLocale()
	const { tabId, query } = useLibraryView()
	const shown = TABS.find(({ id }) => id === tabId) ?? TABS[0]!
	const field = useRef<HTMLInputElement>(null)
	const clearSearch = () => {
		search('')
		// The pressed button disappears, and the focus would be lost with it.
		field.current?.focus()
	}
	return (
		<Tabs
			value={shown.id}
			onChange={(tabId) => useLibraryView.setState({ tabId, query: '' })}
			className="flex min-h-0 flex-1 flex-col"
		>
			<div className="flex items-center gap-2 border-b p-3 max-sm:flex-wrap">
				<TabList aria-label={t('node.overlay.library.label')} className="mr-auto">
					{TABS.map(({ id, label }) => (
						<Tab key={id} value={id}>
							{t(label)}
						</Tab>
					))}
				</TabList>
				<Input
					ref={field}
					autoFocus
					icon={<Search />}
					value={query}
					placeholder={t(shown.searchPlaceholder)}
					aria-label={t(shown.searchPlaceholder)}
					// Selects the last search, so that typing replaces it.
					onFocus={(event) => event.target.select()}
					onChange={(event) => search(event.target.value)}
					action={
						query && (
							<IconButton size="sm" label={t('assetLibrary.resetSearch')} onClick={clearSearch}>
								<X />
							</IconButton>
						)
					}
					className="max-w-80 max-sm:order-last max-sm:max-w-none"
				/>
				{controls}
				<IconButton label={t('assetLibrary.close')} onClick={onClose}>
					<X />
				</IconButton>
			</div>
			{TABS.map(({ id, Content }) => (
				<TabPanel key={id} value={id} forceMount className="min-h-0 flex-1 data-[state=inactive]:hidden">
					<Content isShown={id === shown.id} query={id === shown.id ? query : ''} onClearQuery={clearSearch} />
				</TabPanel>
			))}
		</Tabs>
	)
}
