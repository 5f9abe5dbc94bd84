import { existsSync } from 'node:fs'
import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { appVersion } from '../../core/appVersion'
import { replaceFile } from '../../core/jsonFile'
import { failedVersion } from '../../core/launch'
import { versionsDir } from '../../core/paths'
import { byAge, isNewerVersion, markOf, VERSION, versionOf } from './versions'

/**
 * Notes that the current version works, and deletes versions that aren't needed. Of the older ones only the last that
 * has worked stays. A version that has failed or isn't complete is deleted too.
 */
export async function keepVersions(current = appVersion, failed = failedVersion): Promise<void> {
	await replaceFile(markOf(current), '')
	const names = await readdir(versionsDir)
	const isOlder = (version: string) => isNewerVersion(current, version)
	const [last] = names.filter((name) => VERSION.test(name) && isOlder(name) && existsSync(markOf(name))).sort(byAge)
	const isWanted = (version: string) =>
		VERSION.test(version) && version !== failed && (version === last || !isOlder(version))
	const unwanted = names.filter((name) => !isWanted(versionOf(name)))
	await Promise.all(unwanted.map((name) => rm(join(versionsDir, name), { recursive: true, force: true })))
}
