import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { errorText, reason, type UpdateStatus } from '#shared'
import { appDir } from '../../core/appDir'
import { appVersion } from '../../core/appVersion'
import { desktop } from '../../core/desktop'
import { userDataDir } from '../../core/paths'
import { broadcast, pushTo } from '../../ipc/push'
import { reportDesktopError } from '../telemetry/errorReport'
import { downloadArchive } from './archive'
import { installArchive } from './installArchive'
import { fetchLatestRelease, isNewerVersion, isPreRelease, type Release, readPackage } from './release'
import { currentChannel, readUpdateSettings } from './updateSettings'

interface Download {
	release: Release
	archive: string
	/** The newest page that asked for it hears how it goes. */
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
	install: (release: Release, archive: string) => installArchive({ release, archive, appDir }),
	quit: () => void desktop().emit('menu', 'quit'),
}

export function createUpdateService(services: Partial<typeof realServices> = {}) {
	const { package: installed, version, broadcast, pushTo, install, quit } = { ...realServices, ...services }
	let status: UpdateStatus | null = null
	let offered: Release | undefined
	let download: Download | undefined

	async function reportStage(stage: UpdateStage, tags: Record<string, string> = {}): Promise<void> {
		const channel = await currentChannel()
		await reportDesktopError({ kind: 'update_event', message: `update/${stage}`, tags: { stage, channel, ...tags } })
	}
	const report = (...stage: Parameters<typeof reportStage>) => void reportStage(...stage).catch(() => {})

	async function check(): Promise<UpdateStatus> {
		if (!installed) throw new Error(reason('notPackaged'))
		report('checking')
		const channel = await currentChannel()
		const release = await fetchLatestRelease(installed, channel)
		const update = isNewerVersion(release.version, version) && (channel === 'beta' || !isPreRelease(release.version))
		offered = update ? release : undefined
		status = { update, version, newVersion: release.version }
		broadcast('update-can-available', status)
		if (update) report('available', { toVersion: release.version })
		else report('not-available')
		return status
	}

	async function run(running: Download): Promise<void> {
		try {
			await downloadArchive(running.release, running.archive, (percent) => {
				const isNews = Math.floor(percent) > Math.floor(running.percent)
				running.percent = percent
				// "100" would tell pages that it can be installed, which the check of the archive has yet to say.
				if (isNews && percent < 100) pushTo(running.pageId, 'download-progress', { percent })
			})
			running.isComplete = true
			pushTo(running.pageId, 'update-downloaded')
			report('downloaded')
		} catch (error) {
			if (download === running) download = undefined
			const message = errorText(error)
			pushTo(running.pageId, 'update-error', { message, error: { message } })
			report('download-error', { error: message.slice(0, 200) })
		}
	}

	return {
		isPackaged: installed !== undefined,
		check,
		getStatus: () => status,

		startDownload(pageId: number): { started: true } | { already: true } {
			const isOutdated = download?.isComplete && offered && offered.version !== download.release.version
			if (download && !isOutdated) {
				download.pageId = pageId
				if (download.isComplete) pushTo(pageId, 'update-downloaded')
				else pushTo(pageId, 'download-progress', { percent: download.percent })
				return { already: true }
			}
			if (!offered) throw new Error('There is no update to download')
			const archive = join(archivesDir, `vellora-${offered.version}.tar.gz`)
			download = { release: offered, archive, pageId, percent: 0, isComplete: false }
			void run(download)
			return { started: true }
		},

		async quitAndInstall(): Promise<void> {
			if (!download?.isComplete) throw new Error('There is no update to install')
			await install(download.release, download.archive)
			quit()
		},
	}
}

export type UpdateService = ReturnType<typeof createUpdateService>
export const updateService = createUpdateService()

/** At start, with the main window there: looks for a new version once, when people want that. */
export async function setupUpdateService(service: UpdateService = updateService): Promise<void> {
	if (!service.isPackaged) return
	// What is left of the last update; a download needs a check of this run first.
	await rm(archivesDir, { recursive: true, force: true }).catch(() => {})
	if (!(await readUpdateSettings()).autoUpdate) return
	// Someone who is offline at start need not hear of it.
	await service.check().catch(() => {})
}
