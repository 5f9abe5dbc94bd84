import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { errorText, Failure, reason, reasonText, type UpdateStatus } from '#shared'
import { appDir } from '../../core/appDir'
import { appVersion } from '../../core/appVersion'
import { desktop } from '../../core/desktop'
import { failedVersion } from '../../core/launch'
import { userDataDir } from '../../core/paths'
import { readPackage } from '../../core/readPackage'
import { currentChannel, readUpdateSettings } from '../../core/updateSettings'
import { broadcast, pushTo } from '../../ipc/push'
import { jobEngine } from '../jobs/jobEngine'
import { publishingSettled } from '../publishing/runner'
import { uploadsSettled } from '../storage/uploads'
import { reportDesktopError } from '../telemetry/errorReport'
import { downloadArchive } from './archive'
import { installArchive } from './installArchive'
import { fetchLatestRelease, type Release } from './release'
import { isNewerVersion, isPreRelease } from './versions'

interface Download {
	release: Release
	archive: string
	/** The page that asked last about the download. Only this page is told about the progress. */
	pageId: number
	percent: number
	isComplete: boolean
}

type UpdateStage = 'checking' | 'available' | 'not-available' | 'download-error' | 'downloaded'

const archivesDir = join(userDataDir, 'updates')

const realServices = {
	package: readPackage(appDir),
	version: appVersion,
	broadcast,
	pushTo,
	async finishWork(stays: AbortSignal): Promise<void> {
		await Promise.all([publishingSettled(), uploadsSettled()])
		await jobEngine.finish(stays)
	},
	install: installArchive,
	failed: failedVersion,
	quit: () => void desktop().emit('menu', 'restart'),
}

export function createUpdateService(services: Partial<typeof realServices> = {}) {
	const used = { ...realServices, ...services }
	const { package: installed, version, failed, broadcast, pushTo, finishWork, install, quit } = used
	let status: UpdateStatus | null = null
	let offered: Release | undefined
	let download: Download | undefined
	/** The installation that is running. Another request to install waits for it. */
	let installation: Promise<void> | undefined

	async function reportStage(stage: UpdateStage, tags: Record<string, string> = {}): Promise<void> {
		const channel = await currentChannel()
		await reportDesktopError({ kind: 'update_event', message: `update/${stage}`, tags: { stage, channel, ...tags } })
	}
	const report = (...stage: Parameters<typeof reportStage>) => void reportStage(...stage).catch(() => {})

	async function check(): Promise<UpdateStatus> {
		if (!installed) throw new Failure(reason('notPackaged'))
		if (!installed.feed) throw new Failure(reason('updatedByHand'))
		report('checking')
		const channel = await currentChannel()
		const release = await fetchLatestRelease(installed.feed, channel)
		const update = isNewerVersion(release.version, version) && (channel === 'beta' || !isPreRelease(release.version))
		offered = update ? release : undefined
		status = { update, version, newVersion: release.version }
		broadcast('update-can-available', status)
		if (update) report('available', { toVersion: release.version })
		else report('not-available')
		return status
	}

	const tellProgress = ({ pageId, isComplete, percent }: Download): void => {
		if (isComplete) pushTo(pageId, 'update-downloaded')
		// At 100 the page would offer to install the archive, but that is still to be checked.
		else pushTo(pageId, 'download-progress', { percent: Math.min(percent, 99) })
	}

	async function run(running: Download): Promise<void> {
		try {
			await downloadArchive(running.release, running.archive, (percent) => {
				const isNews = Math.floor(percent) > Math.floor(running.percent)
				running.percent = percent
				if (isNews) tellProgress(running)
			})
			running.isComplete = true
			tellProgress(running)
			report('downloaded')
		} catch (error) {
			report('download-error', { error: errorText(error).slice(0, 200) })
			forget(running, error)
		}
	}

	/** Drops a download that has failed, and tells its page the reason. The page can then start another one. */
	function forget(broken: Download, error: unknown): void {
		if (download === broken) download = undefined
		tellError(broken.pageId, errorText(error))
	}

	const tellError = (pageId: number, message: string) => pushTo(pageId, 'update-error', { message, error: { message } })

	async function runInstallation(complete: Download): Promise<void> {
		const stays = new AbortController()
		try {
			await finishWork(stays.signal)
			await install(complete.release, complete.archive)
			quit()
		} catch (error) {
			installation = undefined
			stays.abort()
			await rm(complete.archive, { force: true }).catch(() => {})
			forget(complete, error)
		}
	}

	/**
	 * Tells this page about the download from now on. Returns `false` if there is no download, or if the complete one
	 * isn't the offered version any more.
	 */
	function follow(pageId: number): boolean {
		if (!download || (download.isComplete && download.release.version !== offered?.version)) return false
		download.pageId = pageId
		tellProgress(download)
		return true
	}

	return {
		isPackaged: installed !== undefined,
		check,

		getStatus(pageId: number): UpdateStatus | null {
			follow(pageId)
			// Sent after the answer, because the page removes earlier messages when the answer comes.
			if (failed && !download) setImmediate(tellError, pageId, reasonText('updateEnded', { version: failed }))
			return status
		},

		startDownload(pageId: number): { started: true } | { already: true } {
			if (follow(pageId)) return { already: true }
			if (!offered) throw new Error('There is no update to download')
			const archive = join(archivesDir, `vellora-${offered.version}.tar.gz`)
			download = { release: offered, archive, pageId, percent: 0, isComplete: false }
			void run(download)
			return { started: true }
		},

		async quitAndInstall(): Promise<void> {
			if (!download?.isComplete) throw new Error('There is no update to install')
			installation ??= runInstallation(download)
			await installation
		},

		/** Resolves once nothing is being installed. */
		async installationSettled(): Promise<void> {
			await installation
		},
	}
}

export type UpdateService = ReturnType<typeof createUpdateService>
export const updateService = createUpdateService()

/** Call this once at the start. Looks for a new version if the user wants that. */
export async function setupUpdateService(service: UpdateService = updateService): Promise<void> {
	if (!service.isPackaged) return
	// Deletes the archives of earlier updates.
	await rm(archivesDir, { recursive: true, force: true }).catch(() => {})
	if (!(await readUpdateSettings()).autoUpdate) return
	// Errors are ignored, because the user may simply be offline.
	await service.check().catch(() => {})
}
