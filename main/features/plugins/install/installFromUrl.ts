import { existsSync } from 'node:fs'
import { open, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure, meetsMinVersion, type PluginManifest, reason, type Why, withDetail } from '#shared'
import { appVersion } from '../../../core/appVersion'
import { IpcError } from '../../../core/errors'
import { hashFile } from '../../../core/hashFile'
import { webBaseUrl } from '../../../core/webBaseUrl'
import { withTempDir } from '../../../core/withTempDir'
import { assertPluginThemes, firstUnmetDependency } from '../enableChecks'
import { verifyPluginIntegrity } from '../integrity'
import { isPluginFolderId, manifestFaultIn, readPluginManifest } from '../manifest'
import { placePlugin } from '../pluginChanges'
import { confirmInstall } from './confirmInstall'
import { downloadToFile } from './download'
import { type ArchiveKind, archiveKindOf, unpackArchive } from './unpack'

const MAX_ARCHIVE_MB = 200
const NOTICE_TIMEOUT_MS = 8000

interface ShownPlugin {
	id: string
	trust?: string
	/** `false` if the user was told that the plugin is only a theme. */
	runsCode?: boolean
	/** `undefined` if the market doesn't know the permissions. The user is then asked after the download. */
	permissions?: string[]
}

interface InstallOptions {
	/** An installed version is replaced; its data stays. */
	allowUpgrade?: boolean
	/** The SHA-256 of the archive that was reviewed, in hexadecimal digits. */
	verifySha256?: string
	/** What the user was told about the plugin in the market. The installation fails if the archive asks for more. */
	shown?: ShownPlugin
	/** Called once the archive has passed its checks. `false` cancels the installation. */
	confirm?(manifest: PluginManifest): Promise<boolean>
}

const invalid = (why: Why) => new IpcError('VALIDATION_FAILED', why)

/** Trims a download link. Throws if it isn't a valid `http:` or `https:` URL. */
export function parseDownloadUrl(given: string): string {
	const url = given.trim()
	if (!URL.canParse(url)) {
		throw invalid(
			`Invalid URL for installFromUrl (received=${JSON.stringify(given)} typeof=${typeof given} length=${given.length} trimmed=${JSON.stringify(url)}). Must be a parseable http(s) download link.`,
		)
	}
	const { protocol } = new URL(url)
	if (protocol === 'http:' || protocol === 'https:') return url
	throw invalid(
		`Invalid URL scheme for installFromUrl (received=${JSON.stringify(url)} scheme=${protocol}). Only http(s) download links are supported.`,
	)
}

/** Downloads, checks and enables a plugin. If the download or a check fails, the plugins folder stays as it was. */
export const installPluginFromUrl = (
	url: string,
	{ allowUpgrade, verifySha256, shown, confirm = confirmUnlessShown(url, shown) }: InstallOptions = {},
): Promise<{ success: true; manifest: PluginManifest }> =>
	withTempDir('plugin-url-install-', async (temporary) => {
		const archive = join(temporary, 'archive')
		const kind = await downloadArchive(url, archive)
		if (verifySha256 && (await hashFile(archive)) !== verifySha256) {
			throw new IpcError('PLUGIN_INTEGRITY_MISMATCH', reason('archiveReplaced'))
		}
		const folder = join(temporary, 'plugin')
		await unpackArchive(archive, kind, folder)
		const manifest = await checkUnpacked(folder)
		if (shown) assertAsShown(manifest, shown)
		if (confirm && !(await confirm(manifest))) throw invalid(reason('installCancelled'))
		await placePlugin(manifest, folder, { isNew: !allowUpgrade })
		void reportInstall(manifest.id)
		return { success: true, manifest }
	})

/**
 * Returns the function that asks the user, or `undefined` if the market has already shown the plugin's permissions. The
 * user must agree, because an archive may replace any installed plugin and take over its keys.
 */
const confirmUnlessShown = (url: string, shown?: ShownPlugin): InstallOptions['confirm'] =>
	shown?.permissions ? undefined : (manifest) => confirmInstall(manifest, { host: new URL(url).host })

async function downloadArchive(url: string, path: string): Promise<ArchiveKind> {
	const response = await downloadToFile(url, path, MAX_ARCHIVE_MB)
	const file = await open(path)
	const { buffer, bytesRead } = await file.read(Buffer.alloc(64), 0, 64, 0).finally(() => file.close())
	const head = buffer.subarray(0, bytesRead)
	const kind = archiveKindOf(head)
	if (kind) return kind
	throw new Failure(
		reason('noArchive', {
			url: JSON.stringify(url),
			found: JSON.stringify(response.url),
			status: `${response.status} ${response.statusText}`.trim(),
			type: response.headers.get('content-type') ?? 'unknown',
			length: (await stat(path)).size,
			head: JSON.stringify(head.toString('utf8')),
		}),
	)
}

function assertAsShown({ id, trust, main, nodeEntry, permissions = [] }: PluginManifest, shown: ShownPlugin): void {
	if (id !== shown.id) throw invalid(reason('otherPlugin', { id, shown: shown.id }))
	// Any `trust` other than `safe` was shown to the user as full trust, so the archive can't ask for more.
	if (shown.trust === 'safe' && trust !== 'safe') throw invalid(reason('wantsMoreTrust', { id }))
	if (shown.runsCode === false && (main || nodeEntry)) throw invalid(reason('wantsToRun', { id }))
	const hidden = shown.permissions && permissions.filter((permission) => !shown.permissions!.includes(permission))
	if (hidden?.length) throw invalid(reason('wantsMorePermissions', { id, hidden: hidden.join(', ') }))
}

async function checkUnpacked(folder: string): Promise<PluginManifest> {
	if (!existsSync(join(folder, 'manifest.json'))) throw new Failure(reason('manifestNotAtRoot', { folder }))
	const manifest = await readPluginManifest(folder)
	if (!manifest || !isPluginFolderId(manifest.id))
		throw invalid(withDetail(reason('noPluginArchive'), await manifestFaultIn(folder)))
	const { name, minAppVersion } = manifest
	if (minAppVersion && !meetsMinVersion(appVersion, minAppVersion)) {
		throw invalid(reason('pluginNeedsNewerApp', { wanted: minAppVersion, current: appVersion }))
	}
	if (!(await verifyPluginIntegrity(folder, manifest))) {
		throw new IpcError('PLUGIN_INTEGRITY_MISMATCH', reason('downloadedPluginChanged', { name }))
	}
	await assertPluginThemes(folder, manifest)
	const unmet = await firstUnmetDependency(manifest)
	if (unmet) {
		const gaps = { name, other: unmet.id, wanted: unmet.requested }
		const { installedVersion: installed } = unmet
		const why = installed
			? reason('downloadedPluginNeedsNewerPlugin', { ...gaps, installed })
			: reason('downloadedPluginNeedsPlugin', gaps)
		throw new IpcError('PLUGIN_DEPENDENCY_MISSING', why)
	}
	return manifest
}

/** Reports the installation, for the number of installs that the market shows. Callers don't wait for this. */
async function reportInstall(id: string): Promise<void> {
	try {
		await fetch(`${webBaseUrl()}/api/plugins/installed`, {
			method: 'POST',
			headers: { 'content-type': 'application/json' },
			body: JSON.stringify({ id }),
			signal: AbortSignal.timeout(NOTICE_TIMEOUT_MS),
		})
	} catch {
		// Ignored, because a lost report only makes the number of installs a little too low.
	}
}
