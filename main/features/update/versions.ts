import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { compareVersions } from '#shared'
import { versionsDir } from '../../core/paths'

export const VERSION = /^\d+\.\d+\.\d+(-[0-9A-Za-z.-]+)?$/

/** The folder of a version that came as an update. It exists only once the version is completely unpacked. */
export const folderOf = (version: string): string => join(versionsDir, version)

const MARK = 'worked-'

/**
 * The path of the file by which `keepVersions` notes that a version has worked, which means that its window has opened.
 * The installed version gets such a file too.
 */
export const markOf = (version: string): string => join(versionsDir, MARK + version)

/** The version that a folder or file in `versionsDir` belongs to. */
export const versionOf = (name: string): string => (name.startsWith(MARK) ? name.slice(MARK.length) : name)

/** Sorts the newest first. */
export const byAge = (one: string, other: string): number => (isNewerVersion(one, other) ? -1 : 1)

/** The versions that came as updates. */
export function unpackedVersions(): string[] {
	try {
		return readdirSync(versionsDir).filter((name) => VERSION.test(name))
	} catch {
		// The folder is missing, or it belongs to an administrator who has started the app.
		return []
	}
}

export const isPreRelease = (version: string): boolean => version.includes('-')

export const isNewerVersion = (candidate: string, current: string): boolean => compareVersions(candidate, current) > 0
