/*
 * Splits the known plugins by `isOn` into a searchable list of enabled ones and a section of those
 * that can still be installed. Both are derived anew on each render from `usePlugins`, so nothing
 * here has to be kept in step by hand. Opening an enabled plugin stores its id, which hides the
 * list and shows the plugin's page. Rows and page get their buttons, progress and errors from
 * `usePluginActions`, and share the status badge and the fault lines.
 */
import { PackageOpen, SearchX, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { translateReason, useLocale } from '../../core/locale'
import { Badge, Button, Card, EmptyState, ErrorLine, IconButton } from '../../ui'
import { InstallBar } from './InstallBar'
import { InstallPermissionDialog } from './InstallPermissionDialog'
import { type InstalledPlugin, usePlugins } from './installedPlugins'
import { ListHead } from './ListHead'
import { PluginDetailPage } from './PluginDetailPage'
import { CodeChips, MAX_CHIPS, PluginEntry, PluginIcon, TrustBadge } from './PluginEntry'
import { usePluginActions } from './pluginActions'
import { runsCode } from './shownPlugin'
import { ThemeChoices } from './ThemeChoices'

/** The plugins of this computer: the enabled ones, and those that are only in the plugins folder. */
export function InstalledPluginsTab() {
	const { t } = useLocale()
	const plugins = usePlugins()
	const [query, setQuery] = useState('')
	// Holds the id and not the plugin, so that the open page shows the current state after every
	// change.
	const [openId, setOpenId] = useState<string>()

	// `plugins` may still be undefined. Both lists are then empty, and the hint for having no
	// plugins is held back by the `plugins &&` test below.
	const running = plugins?.filter(({ isOn }) => isOn) ?? []
	const installable = plugins?.filter(({ isOn }) => !isOn) ?? []
	// Looked up among all enabled plugins, not among the found ones, so the search text cannot
	// close a page. When the plugin is disabled or removed, the lookup gives undefined and the
	// list comes back.
	const opened = running.find(({ manifest }) => manifest.id === openId)
	// An empty search is part of every text and so finds everything. For example, " Dark " becomes
	// "dark" and finds a plugin named "Darkness". The installable section is not filtered.
	const wanted = query.trim().toLowerCase()
	const found = running.filter(({ manifest: { name, id } }) =>
		[name, id].some((text) => text.toLowerCase().includes(wanted)),
	)
	return (
		<>
			{opened && <InstalledPluginPage plugin={opened} onBack={() => setOpenId(undefined)} />}
			{/* Hidden instead of removed while a plugin's page is open, so that a typed link stays and the focus can return. */}
			<div hidden={opened !== undefined} className="grid gap-4 [[hidden]]:hidden">
				<ListHead searchLabel={t('pluginsTab.searchPlaceholder')} query={query} onSearch={setQuery}>
					{t('pluginsTab.discovered', { count: running.length })}
				</ListHead>
				<InstallBar />
				{plugins && running.length === 0 && <NoPlugins />}
				{running.length > 0 && found.length === 0 && <EmptyState icon={<SearchX />} title={t('marketTab.noMatch')} />}
				{found.length > 0 && (
					<Card>
						<ul className="divide-y">
							{found.map((plugin) => (
								<RunningPlugin key={plugin.manifest.id} plugin={plugin} onOpen={() => setOpenId(plugin.manifest.id)} />
							))}
						</ul>
					</Card>
				)}
				{installable.length > 0 && (
					<section className="grid gap-2">
						<h2 className="font-medium text-muted-foreground text-xs">
							{t('pluginsTab.installableSection', { count: installable.length })}
						</h2>
						<ul className="grid gap-2">
							{installable.map(({ manifest }) => (
								<InstallablePlugin key={manifest.id} manifest={manifest} />
							))}
						</ul>
					</section>
				)}
			</div>
		</>
	)
}

/**
 * Shown when the plugins are known and none is enabled, even if installable ones are listed
 * underneath.
 */
function NoPlugins() {
	const { t } = useLocale()
	return (
		<EmptyState
			icon={<PackageOpen />}
			title={
				<span className="block max-w-96 text-balance font-normal">
					{t('pluginsTab.empty')}
					<code className="font-mono text-xs">{t('pluginsTab.emptyFolder')}</code>
					<code className="font-mono text-xs">{t('pluginsTab.emptyManifest')}</code> {t('pluginsTab.emptyHint')}
				</span>
			}
		/>
	)
}

/**
 * The first matching case wins: theme only, error, loaded, then loading or idle. For example, a
 * plugin with `loaded` set and one entry in `faults` shows "error", not "loaded". A plugin that
 * runs no code returns early, so it gets neither a running state nor the trial badge.
 */
function StatusBadge({ plugin: { manifest, state, faults, isTrial } }: { plugin: InstalledPlugin }) {
	const { t } = useLocale()
	if (!runsCode(manifest)) return <Badge>{t('pluginsTab.status.theme')}</Badge>
	// A plugin that runs in this window may still fail in another one.
	const [tone, status] =
		state.lastError || faults.length > 0
			? (['danger', 'error'] as const)
			: state.loaded
				? (['success', 'loaded'] as const)
				: (['neutral', state.isStarting ? 'loading' : 'idle'] as const)
	return (
		<>
			<Badge tone={tone}>{t(`pluginsTab.status.${status}`)}</Badge>
			{isTrial && <Badge tone="neutral">{t('pluginsTab.status.trial')}</Badge>}
		</>
	)
}

/** The plugin's faults, each with the window where it happened. `lastError` is left out, as it is already shown. */
function Faults({ plugin: { faults, state } }: { plugin: InstalledPlugin }) {
	const { locale } = useLocale()
	// The comparison uses the messages before translation, so a fault is dropped only if its text
	// equals `lastError` exactly, whichever window it came from. The key joins window and message,
	// because several windows can report the same message.
	return faults
		.filter(({ message }) => message !== state.lastError)
		.map(({ window, message }) => (
			<ErrorLine key={window + message}>{`${window}: ${translateReason(message, locale)}`}</ErrorLine>
		))
}

/**
 * Takes `actions` from its parent instead of calling the hook itself, so that the buttons and the
 * error shown by the parent belong to the same run. The enable button appears only with a
 * `lastError` and lets the user try again without disabling first. A fault that is only in
 * `faults` does not bring it up.
 */
function SwitchButtons({ plugin, actions }: { plugin: InstalledPlugin; actions: ReturnType<typeof usePluginActions> }) {
	const { t } = useLocale()
	const { isRunning, enable, disable, uninstall } = actions
	return (
		<>
			{plugin.state.lastError && (
				<Button disabled={isRunning} onClick={enable}>
					{t('pluginsTab.enable')}
				</Button>
			)}
			<Button busy={isRunning} onClick={disable}>
				{t('pluginsTab.disable')}
			</Button>
			<IconButton label={t('pluginsTab.uninstallTitle')} disabled={isRunning} onClick={uninstall}>
				<Trash2 />
			</IconButton>
		</>
	)
}

/**
 * One row of the enabled list. An error from the last action is shown in preference to the
 * plugin's own `lastError`, as there is a single place for both. Permissions are cut to
 * `MAX_CHIPS`: with 11 of them, 8 are shown, followed by "+3".
 */
function RunningPlugin({ plugin, onOpen }: { plugin: InstalledPlugin; onOpen(): void }) {
	const { t } = useLocale()
	const { manifest, state } = plugin
	const { name, version, description, permissions = [] } = manifest
	const actions = usePluginActions(manifest)
	return (
		<PluginEntry
			icon={<PluginIcon plugin={manifest} />}
			name={name}
			badges={
				<>
					<Badge>v{version}</Badge>
					<StatusBadge plugin={plugin} />
					<TrustBadge plugin={manifest} />
				</>
			}
			description={description}
			actions={<SwitchButtons plugin={plugin} actions={actions} />}
			error={actions.error || state.lastError}
			onOpen={onOpen}
		>
			<ThemeChoices pluginId={manifest.id} />
			{permissions.length > 0 && (
				<CodeChips label={t('pluginsTab.permissions')} texts={permissions} atMost={MAX_CHIPS} />
			)}
			<Faults plugin={plugin} />
		</PluginEntry>
	)
}

/**
 * Shows the same badge, buttons and faults as the row, but `PluginDetailPage` lists all
 * permissions. Disabling the plugin from here also ends the page, since the tab only opens enabled
 * plugins.
 */
function InstalledPluginPage({ plugin, onBack }: { plugin: InstalledPlugin; onBack(): void }) {
	const { manifest, state } = plugin
	const actions = usePluginActions(manifest)
	return (
		<PluginDetailPage
			plugin={manifest}
			badges={<StatusBadge plugin={plugin} />}
			themes={<ThemeChoices pluginId={manifest.id} />}
			error={actions.error || state.lastError}
			actions={<SwitchButtons plugin={plugin} actions={actions} />}
			onBack={onBack}
		>
			<Faults plugin={plugin} />
		</PluginDetailPage>
	)
}

/**
 * Installing takes two steps: the button only opens the permission dialog, and `enable` runs after
 * the user confirms there. Deleting the files goes straight to `uninstall`.
 */
function InstallablePlugin({ manifest }: Pick<InstalledPlugin, 'manifest'>) {
	const { t } = useLocale()
	const [isAsking, setAsking] = useState(false)
	const { isRunning, error, enable, uninstall } = usePluginActions(manifest)
	const { id, name, version, description, permissions = [] } = manifest
	// The dialog is closed first, because progress and a possible error appear on the entry behind
	// it.
	const install = () => {
		setAsking(false)
		enable()
	}
	return (
		<PluginEntry
			icon={<PluginIcon plugin={manifest} />}
			name={name}
			facts={`v${version} · ${id}`}
			description={description}
			actions={
				<>
					<Button busy={isRunning} onClick={() => setAsking(true)}>
						{t('marketTab.install')}
					</Button>
					<IconButton label={t('pluginsTab.deleteFilesTitle')} disabled={isRunning} onClick={uninstall}>
						<Trash2 />
					</IconButton>
				</>
			}
			error={error}
			className="rounded-lg border border-dashed"
		>
			{permissions.length > 0 && <CodeChips texts={permissions} atMost={MAX_CHIPS} />}
			{isAsking && <InstallPermissionDialog plugin={manifest} onConfirm={install} onCancel={() => setAsking(false)} />}
		</PluginEntry>
	)
}
