import { Maximize2, Minimize2, Search, X } from 'lucide-react'
import { type ComponentType, useState } from 'react'
import { create } from 'zustand'
import { cn } from '#shared'
import { type TextKey, useLocale } from '../../app/locale'
import { closeLibrary } from '../../canvas/workspace/actions/openPanels'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { FloatingPanel, IconButton, Input, Tab, TabList, TabPanel, Tabs } from '../../ui'
import { CloudAssets } from '../cloud/CloudAssets'
import { OwnStyles, StylePlaza } from './styleTabs'

export interface LibraryTabProps {
	isShown: boolean
	/** What people search for; nothing while the tab is hidden. */
	query: string
	onClearQuery(): void
}

interface LibraryTab {
	id: string
	label: TextKey
	searchPlaceholder: TextKey
	/** Stays as people left it while another tab is shown. */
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
]

/** Outlives the panel: people find it as they left it. */
const useLibraryView = create(() => ({ tabId: TABS[0]!.id, query: '', isFullscreen: false }))
const search = (query: string) => useLibraryView.setState({ query })

/** Where people find what they can put on the canvas, over the canvas itself. */
export function Library() {
	return useWorkspace((workspace) => workspace.library) ? <LibraryPanel /> : null
}

function LibraryPanel() {
	const { t } = useLocale()
	const { tabId, query, isFullscreen } = useLibraryView()
	const [isDragging, setDragging] = useState(false)
	const shown = TABS.find(({ id }) => id === tabId) ?? TABS[0]!
	return (
		<FloatingPanel
			label={t('node.overlay.library.label')}
			onClose={closeLibrary}
			// What is dragged out goes to the canvas below. Hidden at once, the panel would end the drag.
			onDragStart={() => setTimeout(() => setDragging(true))}
			onDragEnd={() => setDragging(false)}
			className={cn(
				'animate-appear transition-opacity',
				isFullscreen ? 'inset-3' : 'inset-x-6 top-[7.5%] mx-auto h-[85%] max-w-[1080px]',
				isDragging && 'pointer-events-none opacity-25',
			)}
		>
			<Tabs
				value={shown.id}
				onChange={(tabId) => useLibraryView.setState({ tabId, query: '' })}
				className="flex min-h-0 flex-1 flex-col"
			>
				<div className="flex items-center gap-2 border-b p-3">
					<TabList aria-label={t('node.overlay.library.label')}>
						{TABS.map(({ id, label }) => (
							<Tab key={id} value={id}>
								{t(label)}
							</Tab>
						))}
					</TabList>
					<Input
						autoFocus
						icon={<Search />}
						value={query}
						placeholder={t(shown.searchPlaceholder)}
						aria-label={t(shown.searchPlaceholder)}
						// What was searched for last time gives way to what is typed now.
						onFocus={(event) => event.target.select()}
						onChange={(event) => search(event.target.value)}
						action={
							query && (
								<IconButton size="sm" label={t('assetLibrary.resetSearch')} onClick={() => search('')}>
									<X />
								</IconButton>
							)
						}
						className="ml-auto max-w-80"
					/>
					<IconButton
						label={t(`assetLibrary.fullscreen.tooltip.${isFullscreen ? 'exit' : 'enter'}`)}
						onClick={() => useLibraryView.setState({ isFullscreen: !isFullscreen })}
					>
						{isFullscreen ? <Minimize2 /> : <Maximize2 />}
					</IconButton>
					<IconButton label={t('assetLibrary.close')} onClick={closeLibrary}>
						<X />
					</IconButton>
				</div>
				{TABS.map(({ id, Content }) => (
					<TabPanel key={id} value={id} forceMount className="min-h-0 flex-1 data-[state=inactive]:hidden">
						<Content isShown={id === shown.id} query={id === shown.id ? query : ''} onClearQuery={() => search('')} />
					</TabPanel>
				))}
			</Tabs>
		</FloatingPanel>
	)
}
