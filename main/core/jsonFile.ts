import { constants } from 'node:fs'
import { copyFile, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { newUuid } from '#shared'
import { noteDamaged } from './damagedFiles'
import { queueFileTask } from './fileQueue'
import { backupPathOf, backupPrefixOf } from './paths'
import { renameWhenFree } from './renameWhenFree'

export type JsonReadResult =
	{ kind: 'missing' } | { kind: 'corrupt'; backup: string | null } | { kind: 'ok'; value: unknown }

/** Files that couldn't be read, and damaged ones that couldn't be copied. They are moved aside before a write. */
const unreadPaths = new Set<string>()

const errorCode = (error: unknown): unknown => (error as NodeJS.ErrnoException | undefined)?.code
export const toJsonText = (value: unknown): string => `${JSON.stringify(value, null, '\t')}\n`

export async function readJsonFile(path: string): Promise<JsonReadResult> {
	let text: string
	try {
		text = await readFile(path, 'utf8')
	} catch (error) {
		if (errorCode(error) === 'ENOENT') {
			unreadPaths.delete(path)
			return { kind: 'missing' }
		}
		console.error(`[json-file] ${path} cannot be read (${(error as Error).message})`)
		unreadPaths.add(path)
		return { kind: 'corrupt', backup: null }
	}
	unreadPaths.delete(path)
	try {
		return { kind: 'ok', value: JSON.parse(text) }
	} catch (error) {
		console.error(`[json-file] ${path} is not valid JSON (${(error as Error).message}) — keeping a copy`)
		const backup = await keepCopy(path)
		if (backup) noteDamaged(backup)
		else unreadPaths.add(path)
		return { kind: 'corrupt', backup }
	}
}

/** The parsed value, or null when there is none; callers check its shape themselves. */
export async function readJsonValue(path: string): Promise<unknown> {
	const result = await readJsonFile(path)
	return result.kind === 'ok' ? result.value : null
}

/** Replaces the whole file at once, so that no reader sees half of it. */
export function writeJsonFile(path: string, value: unknown): Promise<void> {
	const text = toJsonText(value)
	return queueFileTask(path, () => replaceFile(path, text))
}

/** `writeJsonFile` for callers that already run inside `queueFileTask` for this file. */
export const replaceJsonFile = (path: string, value: unknown): Promise<void> => replaceFile(path, toJsonText(value))

/** Call this inside `queueFileTask` for the same file. */
export async function replaceFile(path: string, text: string): Promise<void> {
	await mkdir(dirname(path), { recursive: true, mode: 0o700 })
	await moveUnreadFileAside(path)
	const temporary = `${path}.${process.pid}-${newUuid()}.tmp`
	try {
		await writeFile(temporary, text, { mode: 0o600, flush: true })
		await renameWhenFree(temporary, path)
	} catch (error) {
		await rm(temporary, { force: true })
		throw error
	}
}

/** Deletes the temporary files that ended processes have left. Only one process at a time uses the folder. */
export async function removeUnfinishedWrites(folder: string): Promise<void> {
	const names = await readdir(folder).catch((error) => {
		if (errorCode(error) === 'ENOENT') return []
		throw error
	})
	const unfinished = names.filter((name) => {
		const writer = /\.(\d+)-[\da-f-]{36}\.(tmp|part)$/.exec(name)?.[1]
		return writer !== undefined && Number(writer) !== process.pid
	})
	await Promise.all(unfinished.map((name) => rm(join(folder, name), { force: true })))
}

async function moveUnreadFileAside(path: string): Promise<void> {
	if (!unreadPaths.has(path)) return
	const backup = backupPathOf(path)
	try {
		await renameWhenFree(path, backup)
		noteDamaged(backup)
	} catch (error) {
		if (errorCode(error) !== 'ENOENT') throw error
	}
	unreadPaths.delete(path)
}

/**
 * Copies a damaged file to a backup and returns its path, or `null` if that fails. The file may be read several times
 * before it is replaced, so an existing backup with the same content is used again.
 */
export const keepCopy = (path: string): Promise<string | null> =>
	queueFileTask(backupPrefixOf(path), async () => {
		const backup = backupPathOf(path)
		try {
			const known = await findCopy(path)
			if (!known) await copyFile(path, backup, constants.COPYFILE_EXCL)
			return known ?? backup
		} catch {
			return null
		}
	})

async function findCopy(path: string): Promise<string | undefined> {
	const content = await readFile(path)
	for (const name of await readdir(dirname(path))) {
		const copy = join(dirname(path), name)
		if (!copy.startsWith(backupPrefixOf(path))) continue
		// A backup may be unreadable itself, or a folder, because `moveUnreadFileAside` only renames what can't be read.
		const kept = await readFile(copy).catch(() => undefined)
		if (kept && content.equals(kept)) return copy
	}
	return undefined
}

export function isJson(text: string): boolean {
	try {
		JSON.parse(text)
		return true
	} catch {
		return false
	}
}
