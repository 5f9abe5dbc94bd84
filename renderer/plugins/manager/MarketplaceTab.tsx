/*
 * Lists the market for two tabs that differ only in which releases they accept. Showing a tab
 * calls `loadMarket`, and the entries and releases then arrive through `useMarket`. They are
 * filtered by tab, category and search text, and cut to the number of rows allowed so far. An
 * opened entry hides the list without removing it, so search, category and row count survive the
 * visit.
 */
import { SearchX, Store } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { PluginManifest, RegistryEntry } from '#shared'
import { useLocale } from '../../core/locale'
import { Button, Card, Chip, EmptyState, Spinner } from '../../ui'
import { usePlugins } from './installedPlugins'
import { ListHead } from './ListHead'
import { MarketEntry, MarketEntryPage } from './MarketEntry'
import type { ManagerTabProps } from './managerTabs'
import { showManagerTab } from './managerView'
import { loadMarket, useMarket } from './marketCatalog'

/** Everything in the market. */
export const MarketTab = ({ isShown }: ManagerTabProps) => <MarketplaceTab isShown={isShown} isOffered={() => true} />

/** The market's entries that bring a theme. */
export const ThemesTab = ({ isShown }: ManagerTabProps) => (
	<MarketplaceTab isShown={isShown} isOffered={(release) => release?.theme !== undefined} />
)

/** How many entries are shown at first, and how many more after each click on “Show more”. */
const PAGE = 50

interface MarketplaceTabProps extends ManagerTabProps {
	/**
	 * Gets `undefined` as long as the release has not been read, and `null` counts as read. The
	 * themes tab rejects both, so its entries appear one after another as releases come in.
	 */
	isOffered(release: PluginManifest | null | undefined): boolean
}

function MarketplaceTab({ isShown, isOffered }: MarketplaceTabProps) {
	const { t } = useLocale()
	const { entries, isLoading, releases } = useMarket()
	const plugins = usePlugins()
	const [query, setQuery] = useState('')
	/** `undefined` for all categories. */
	const [category, setCategory] = useState<string>()
	const [openId, setOpenId] = useState<string>()
	// Grows by `PAGE` with each click: 50, 100, 150. A new search or category leaves it as it is.
	const [atMost, setAtMost] = useState(PAGE)
	// Visited tabs stay mounted in the manager, so mounting alone would load only once. Depending
	// on `isShown` makes the call happen each time the tab comes to the front.
	useEffect(() => {
		if (isShown) void loadMarket()
	}, [isShown])

	const wanted = query.trim().toLowerCase()
	// All three tests must hold. The text is sought in the name and description of the entry, not
	// in its id or release. With a category chosen, an entry whose release is still unread is left
	// out.
	const isFound = ({ id, name, description = '' }: RegistryEntry) =>
		isOffered(releases[id]) &&
		(category === undefined || releases[id]?.categories?.includes(category)) &&
		[name, description].some((text) => text.toLowerCase().includes(wanted))
	const found = entries.filter(isFound)
	// Joins the three sources by id. `installed` is also undefined while the installed plugins are
	// not known yet.
	const propsOf = (entry: RegistryEntry) => ({
		entry,
		release: releases[entry.id],
		installed: plugins?.find(({ manifest }) => manifest.id === entry.id),
	})
	// Sought among all entries, so an open page does not depend on the filters.
	const opened = entries.find(({ id }) => id === openId)
	// Whether an entry has a theme or the chosen category is only known once its release has been read.
	const isStillLoading = isLoading || (found.length === 0 && entries.some(({ id }) => releases[id] === undefined))

	// The order of the cases matters: results, loading, no match, empty market. With three
	// entries, none matching and one release unread, the spinner shows; once that release is read,
	// "no match" takes its place.
	return (
		<>
			{opened && <MarketEntryPage {...propsOf(opened)} onBack={() => setOpenId(undefined)} />}
			<div hidden={opened !== undefined} className="grid gap-4 [[hidden]]:hidden">
				<ListHead searchLabel={t('marketTab.searchPlaceholder')} query={query} onSearch={setQuery}>
					{t('marketTab.browse')}
					vellora/plugins
					{found.length > 0 && (
						<span className="whitespace-nowrap">{t('marketTab.browseCount', { count: found.length })}</span>
					)}
				</ListHead>
				<Categories chosen={category} onChoose={setCategory} />
				{found.length > 0 ? (
					<>
						<Card>
							<ul className="divide-y">
								{found.slice(0, atMost).map((entry) => (
									<MarketEntry key={entry.id} {...propsOf(entry)} onOpen={() => setOpenId(entry.id)} />
								))}
							</ul>
						</Card>
						{found.length > atMost && (
							<Button onClick={() => setAtMost(atMost + PAGE)} className="justify-self-center">
								{t('marketTab.more')}
							</Button>
						)}
					</>
				) : isStillLoading ? (
					<EmptyState icon={<Spinner />} title={t('marketTab.loading')} />
				) : entries.length > 0 ? (
					<EmptyState icon={<SearchX />} title={t('marketTab.noMatch')} />
				) : (
					<EmptyState
						icon={<Store />}
						title={<span className="block max-w-96 text-balance font-normal">{t('marketTab.empty')}</span>}
						action={<Button onClick={() => showManagerTab('plugins')}>{t('pluginsTab.urlInstall')}</Button>}
					/>
				)}
			</div>
		</>
	)
}

/**
 * The cut comes before the sorting, so the first 40 categories met in the releases are kept and
 * only those are put in order. Of 45 categories, 5 get no chip, whatever their names.
 */
const MAX_CATEGORIES = 40

/**
 * Offers the categories of all releases read so far, each once, and nothing until there is one.
 * Calling `onChoose` without an argument clears the choice.
 */
function Categories({ chosen, onChoose }: { chosen?: string; onChoose(category?: string): void }) {
	const { t } = useLocale()
	const releases = useMarket((market) => market.releases)
	const all = new Set(Object.values(releases).flatMap((release) => release?.categories ?? []))
	if (all.size === 0) return null
	return (
		<div className="flex flex-wrap gap-1.5">
			<Chip pressed={chosen === undefined} onClick={() => onChoose()}>
				{t('marketTab.categoryAll')}
			</Chip>
			{[...all]
				.slice(0, MAX_CATEGORIES)
				.sort((one, other) => one.localeCompare(other, 'zh-CN'))
				.map((category) => (
					<Chip key={category} pressed={category === chosen} onClick={() => onChoose(category)}>
						{category}
					</Chip>
				))}
		</div>
	)
}
