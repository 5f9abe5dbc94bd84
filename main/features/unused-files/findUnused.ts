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
/** The names that the app gives to its files. Other files in the folder aren't the app's, so they are left alone. */
const ASSET = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}\.[a-z\d]+$/

export interface UnusedFile {
	id: string
	path: string
	bytes: number
	/** The file is younger than a month, so the user may have added it for work that isn't finished. */
	isRecent: boolean
}

/**
 * The assets that nothing needs any more, except those of the last day. All of them may be deleted, so this throws if
 * anything is in doubt. An asset counts as needed if its id is found, whatever the field with the id means.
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
	// The file came here at `ctime` or earlier. Its other times may be those of the original, such as a photo.
	const age = Date.now() - file.ctimeMs
	return age < DAY_MS ? undefined : { id: parse(name).name, path, bytes: file.size, isRecent: age < MONTH_MS }
}

async function findNamed(): Promise<Set<string>> {
	const named = new Set<string>()
	const note = async (text: string) => {
		for (const id of uuidsIn(text)) {
			if (named.has(id)) continue
			named.add(id)
			// The id may be that of a job, such as one that was running when the user made a snapshot of the canvas. Its
			// files count too.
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
	// Checked again, because the job records may have turned out to be damaged just now and been replaced by new ones.
	for (const name of await readdir(userDataDir)) await refuseDamaged(name)
	return named
}

/** Texts that may not be in a file yet: writes that have failed, plans of agents, and the paths of uploads. */
export const heldTexts = (): string[] => [
	...keptTexts(),
	...pathsOfUploads(),
	JSON.stringify([...pending.values(), ...agreed.values()]),
]
