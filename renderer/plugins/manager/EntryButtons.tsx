/*
 * Offers the actions for one market entry, chosen by comparing its release with the installed
 * plugin and by whether that plugin is on. Enabling, and installing with a known release, first
 * pass through a permission dialog: the click stores the plugin and the action in `asked`, and
 * confirming runs that action. Without a release the installation starts at once. Progress of an
 * installation comes from the market store, that of enabling and uninstalling from `actions`.
 */
import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { PluginManifest, RegistryEntry } from '#shared'
import { type TextKey, useLocale } from '../../core/locale'
import { Button, IconButton } from '../../ui'
import { entryStanding, type Standing } from './entryStanding'
import { InstallPermissionDialog } from './InstallPermissionDialog'
import type { InstalledPlugin } from './installedPlugins'
import { installEntry, isInstalling, useMarket } from './marketCatalog'
import type { usePluginActions } from './pluginActions'
import { runsCode, type ShownPlugin, shownEntry } from './shownPlugin'

export interface EntryProps {
	entry: RegistryEntry
	release: PluginManifest | null | undefined
	/** The plugin that is installed under the entry's id. */
	installed: InstalledPlugin | undefined
}

/**
 * The look of the install button for each standing. The one for `current` appears only while the
 * plugin is on, as a disabled button; if the plugin is off, an enable button takes its place.
 */
const LOOKS: Record<Standing, { label: TextKey; tooltip: TextKey; className?: string }> = {
	new: { label: 'marketTab.install', tooltip: 'marketTab.title.install' },
	current: { label: 'marketTab.upToDate', tooltip: 'marketTab.title.upToDate' },
	outdated: {
		label: 'marketTab.update',
		tooltip: 'marketTab.title.update',
		className: 'border-warning/50 bg-warning/15 text-warning-ink not-disabled:hover:bg-warning/25',
	},
	other: { label: 'marketTab.reinstall', tooltip: 'marketTab.title.reinstall' },
}

interface EntryButtonsProps extends EntryProps {
	actions: ReturnType<typeof usePluginActions>
	/** The entry has the whole page, so its install button stands out. */
	isAlone?: boolean
}

/** The buttons of a market entry: install, update, enable and uninstall. */
export function EntryButtons({ entry, release, installed, actions, isAlone }: EntryButtonsProps) {
	const { t } = useLocale()
	const install = useMarket(({ installs }) => installs[entry.id])
	// What the open dialog asks about, or undefined while it is closed. Enabling stores the
	// installed manifest object itself, and by that identity the dialog's `replaced` stays
	// undefined, so keep it uncopied.
	const [asked, setAsked] = useState<{ plugin: ShownPlugin; run(): void }>()
	const standing = entryStanding(release, installed?.manifest)
	// `look` holds at most a `className`, which only `outdated` has.
	const { label, tooltip, ...look } = LOOKS[standing]
	const isBusy = isInstalling(install)
	const from = installed?.manifest.version ?? ''
	// `from` and `version` are the same number under two names, because the texts use different
	// placeholders.
	const versions = { from, to: release?.version ?? '', version: from }

	const askToInstall = () => {
		const allowUpgrade = installed !== undefined
		const plugin = shownEntry(entry, release)
		const { id, trust, permissions = [] } = plugin
		// Built from the same `plugin` that the dialog displays, so the request carries the
		// permissions the user agreed to.
		const shown = { id, trust, runsCode: runsCode(plugin), permissions }
		if (release) setAsked({ plugin, run: () => void installEntry(entry, { shown, allowUpgrade }) })
		// Without `release`, the permissions are only known after the download, so the user is asked to agree then.
		else void installEntry(entry, { shown: { id }, allowUpgrade })
	}
	const confirmed = () => {
		// Closes the dialog first. `asked` still holds the value of this render, so its action can
		// run afterwards.
		setAsked(undefined)
		asked?.run()
	}
	return (
		<>
			{installed && (
				<IconButton
					label={t('marketTab.title.uninstall', { name: installed.manifest.name })}
					disabled={isBusy || actions.isRunning}
					onClick={actions.uninstall}
				>
					<Trash2 />
				</IconButton>
			)}
			{standing === 'current' && !installed?.isOn ? (
				<Button
					busy={actions.isRunning}
					onClick={() => installed && setAsked({ plugin: installed.manifest, run: actions.enable })}
				>
					{t('pluginsTab.enable')}
				</Button>
			) : (
				<Button
					{...look}
					look={isAlone && standing === 'new' ? 'primary' : 'outline'}
					busy={isBusy}
					disabled={standing === 'current' && !isBusy}
					data-tooltip={t(tooltip, versions)}
					onClick={askToInstall}
				>
					{isBusy ? t(installed ? 'marketTab.updating' : 'marketTab.installing') : t(label, versions)}
				</Button>
			)}
			{asked && (
				<InstallPermissionDialog
					plugin={asked.plugin}
					replaced={asked.plugin === installed?.manifest ? undefined : installed?.manifest}
					onConfirm={confirmed}
					onCancel={() => setAsked(undefined)}
				/>
			)}
		</>
	)
}
