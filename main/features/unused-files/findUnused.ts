import { lstat, readdir } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { uuidsIn } from '#shared'
import { fileTasksSettled } from '../../core/fileQueue'
import { keptTexts } from '../../core/keptWrites'
import { assetsDir, userDataDir } from '../../core/paths'
import { writeOpenChats } from '../agent/chatFile'
import { agreed, pending } from '../agent/plans/heldPlans'
import { jobStore } from '../jobs/jobStore'
import { readAllSecrets } from '../plugins/pluginSecrets'
import { findUntakenJobs } from '../projects/untakenJobs'
import { pathsOfUploads } from '../storage/uploads'
import { askPages } from './askPages'
import { MONTH_MS, refuseDamaged, storedTexts } from './readNames'

const DAY_MS = 86_400_000
/** As the app names what it stores; whatever else lies there is somebody else's. */
const ASSET = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}\.[a-z\d]+$/

export interface UnusedFile {
	id: string
	path: string
	bytes: number
	/** Younger than a month: people may have brought it in for something that they are still at. */
	isRecent: boolean
}

/**
 * The assets that nothing names but records. All of them may be deleted, so whatever is in doubt makes this fail: it never
 * goes by what fields mean, only by ids that stand anywhere.
 */
export async function findUnused(): Promise<UnusedFile[]> {
	const names = (await readdir(assetsDir).catch(() => [])).filter((name) => ASSET.test(name))
	const named = await findNamed()
	const files = await Promise.all(names.filter((name) => !named.has(parse(name).name)).map(readFacts))
	return files.flatMap((file) => file ?? [])
}

async function readFacts(name: string): Promise<UnusedFile | undefined> {
	const path = join(assetsDir, name)
	const file = await lstat(path).catch(() => undefined)
	if (!file?.isFile()) return undefined
	// Since when it lies here as it is: copies keep the time when a photo was taken.
	const age = Date.now() - file.ctimeMs
	return age < DAY_MS ? undefined : { id: parse(name).name, path, bytes: file.size, isRecent: age < MONTH_MS }
}

async function findNamed(): Promise<Set<string>> {
	const named = new Set<string>()
	const note = async (text: string) => {
		for (const id of uuidsIn(text)) {
			if (named.has(id)) continue
			named.add(id)
			// A snapshot may know only the job that was under way.
			const { result } = (await jobStore.get(id)) ?? {}
			if (result) await note(JSON.stringify(result))
		}
	}
	for (const id of await askPages()) await note(id)
	await writeOpenChats()
	await fileTasksSettled()
	for await (const text of storedTexts()) await note(text)
	for (const text of [...heldTexts(), ...(await readAllSecrets())]) await note(text)
	const untaken = await Promise.all((await findUntakenJobs()).map((id) => jobStore.get(id)))
	await note(JSON.stringify([...untaken, ...(await jobStore.unfinished())]))
	// The records may have turned out to be damaged just now, and begun anew.
	for (const name of await readdir(userDataDir)) await refuseDamaged(name)
	return named
}

/** What no file holds yet: writes that the disk refuses, plans that wait, and uploads. */
export const heldTexts = (): string[] => [
	...keptTexts(),
	...pathsOfUploads(),
	JSON.stringify([...pending.values(), ...agreed.values()]),
]
