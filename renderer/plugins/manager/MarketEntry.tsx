/*
 * Shows one market entry, either as a row in the list or as a page of its own. Both are fed by the
 * same props: the entry, its release if that is known, and the installed plugin if there is one.
 * Download counts and install errors are read from the market's state by the entry's id. An
 * installed plugin that is switched on offers its real theme choices, while otherwise the colours
 * are previewed from the repository.
 */
import { CODE_HOST } from '#shared'
import { useLocale } from '../../core/locale'
import { openInBrowser } from '../../frame/openInBrowser'
import { Badge, LinkButton } from '../../ui'
import { EntryButtons, type EntryProps } from './EntryButtons'
import { entryStanding, isOfficialRepo } from './entryStanding'
import { useMarket } from './marketCatalog'
import { PluginDetailPage } from './PluginDetailPage'
import { PluginEntry, PluginIcon } from './PluginEntry'
import { usePluginActions } from './pluginActions'
import { ReadmeCard } from './ReadmeCard'
import { shownEntry } from './shownPlugin'
import { ThemeChoices } from './ThemeChoices'
import { ThemeColors, ThemePreviewLine } from './ThemePreviewLine'

/** An entry of the market in its list. */
export function MarketEntry({ onOpen, ...shown }: EntryProps & { onOpen(): void }) {
	const { t } = useLocale()
	const { entry, release, installed } = shown
	// The installed manifest goes first, so the actions work on what is on this computer. The
	// market entry stands in when nothing is installed.
	const actions = usePluginActions(installed?.manifest ?? entry)
	const { downloads, error } = useEntryFacts(entry.id)
	const plugin = shownEntry(entry, release)
	const { version, description } = plugin
	// Only used below where `installed` is set, so the result for an entry that is not installed
	// does not matter.
	const isUpdatable = entryStanding(release, installed?.manifest) === 'outdated'
	// Three sources share one error line: the market's install error wins over that of the last
	// action, and the plugin's own `lastError` comes last.
	return (
		<PluginEntry
			icon={<PluginIcon plugin={plugin} />}
			name={entry.name}
			badges={
				<>
					{isOfficialRepo(entry) && <OfficialBadge />}
					{version && <Badge>v{version}</Badge>}
					{release?.categories?.map((category) => (
						<Badge key={category}>{category}</Badge>
					))}
					{installed && (
						<Badge tone={isUpdatable ? 'warning' : 'success'}>
							{t(isUpdatable ? 'marketTab.updatableBadge' : 'marketTab.installedBadge')}
						</Badge>
					)}
				</>
			}
			facts={
				<>
					{entry.author} · <RepoLink path={entry.repo}>{entry.repo}</RepoLink>
					{downloads > 0 && t('marketTab.downloadsCount', { count: downloads })}
					{installed && (
						<>
							{' · '}
							<InstalledVersion {...shown} />
						</>
					)}
				</>
			}
			description={description}
			actions={<EntryButtons {...shown} actions={actions} />}
			error={error || actions.error || installed?.state.lastError}
			onOpen={onOpen}
		>
			{installed?.isOn ? <ThemeChoices pluginId={entry.id} /> : release?.theme && <ThemeColors repo={entry.repo} />}
		</PluginEntry>
	)
}

/** The page of one entry of the market. */
export function MarketEntryPage({ onBack, ...shown }: EntryProps & { onBack(): void }) {
	const { t } = useLocale()
	const { entry, release, installed } = shown
	const actions = usePluginActions(installed?.manifest ?? entry)
	const { downloads, error } = useEntryFacts(entry.id)
	// Unlike the row, the page renders the theme preview without first checking that the release
	// names a theme.
	return (
		<PluginDetailPage
			plugin={shownEntry(entry, release)}
			badges={isOfficialRepo(entry) && <OfficialBadge />}
			facts={
				<>
					<InstalledVersion {...shown} />
					<p className="flex flex-wrap gap-x-3">
						<RepoLink path={entry.repo}>{entry.repo}</RepoLink>
						<RepoLink path={`${entry.repo}/releases`}>releases</RepoLink>
						{downloads > 0 && t('pluginDetail.downloads', { count: downloads })}
					</p>
				</>
			}
			themes={installed?.isOn ? <ThemeChoices pluginId={entry.id} /> : <ThemePreviewLine repo={entry.repo} />}
			actions={<EntryButtons {...shown} actions={actions} isAlone />}
			error={error || actions.error || installed?.state.lastError}
			onBack={onBack}
		>
			<ReadmeCard repo={entry.repo} />
		</PluginDetailPage>
	)
}

/**
 * An id without a count gives 0, which hides the download text in both views. Each selector picks
 * a single value for this id instead of building a new object.
 */
const useEntryFacts = (id: string) => ({
	downloads: useMarket((market) => market.downloads[id] ?? 0),
	error: useMarket((market) => market.installs[id]?.error),
})

function OfficialBadge() {
	const { t } = useLocale()
	return <Badge tone="primary">{t('marketTab.official')}</Badge>
}

/** The installed version, and the one to which it can be updated. */
function InstalledVersion({ release, installed }: EntryProps) {
	const { t } = useLocale()
	// The page renders this for every entry, so an entry that is not installed must lead to
	// nothing here.
	if (!installed) return null
	const { manifest } = installed
	// The same test as for the row's badge, so colour and badge agree. If 1.2.0 is installed and
	// counts as outdated against release 1.3.0, " → v1.3.0" is added.
	const isUpdatable = entryStanding(release, manifest) === 'outdated'
	return (
		<span className={isUpdatable ? 'text-warning-ink' : 'text-success-ink'}>
			{t('marketTab.installedVersion', manifest)}
			{isUpdatable && ` → v${release?.version}`}
		</span>
	)
}

/**
 * `relative` lifts the link above the name button's `::after`, which covers the whole row; without
 * it a click would open the entry's page. The path may go deeper than the repository, as with
 * "/releases".
 */
const RepoLink = ({ path, children }: { path: string; children: string }) => (
	<LinkButton onClick={() => openInBrowser(`${CODE_HOST}/${path}`)} className="relative">
		{children}
	</LinkButton>
)
