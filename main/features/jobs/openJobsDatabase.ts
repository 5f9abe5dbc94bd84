import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname } from 'node:path'
import Database from 'better-sqlite3'
import { noteDamaged } from '../../core/damagedFiles'
import { backupPathOf } from '../../core/paths'
import { JOBS_SCHEMA } from './jobRow'
import { rescueJobs } from './rescueJobs'

const IN_MEMORY = ':memory:'

/** Opens the database. If it is damaged, the jobs that can still be read are copied into a new one. */
export function openJobsDatabase(path: string): Database.Database {
	if (path === IN_MEMORY) return open(path)
	mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
	try {
		setForeignLogAside(path)
		return open(path)
	} catch (error) {
		if (isDamaged(error)) return beginAnew(path)
		if (!/database is (locked|busy)/i.test(String(error))) throw error
		const lock = `${path}.lock`
		console.warn(`[jobs] clearing stale SQLite lock at ${lock} (previous process died mid-transaction)`)
		rmSync(lock, { recursive: true, force: true })
		return open(path)
	}
}

function open(path: string): Database.Database {
	const database = new Database(path)
	try {
		// With `WAL`, readers don't block writes.
		database.exec('PRAGMA busy_timeout = 5000; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;')
		database.exec(JOBS_SCHEMA)
		return database
	} catch (error) {
		database.close()
		throw error
	}
}

/** Says whether an error comes from a damaged database. Damage deep in the file only shows at a later statement. */
export const isDamaged = (error: unknown): boolean =>
	error instanceof Database.SqliteError && /^SQLITE_(NOTADB|CORRUPT)/.test(error.code)

/**
 * Sets the log aside if SQLite finds the database damaged with it. If the data folder was copied while the app was
 * running, the log may not fit its database, and SQLite would destroy the database with it.
 */
function setForeignLogAside(path: string): void {
	const log = `${path}-wal`
	if (!existsSync(path) || !existsSync(log) || isWhole(path)) return
	const backup = backupPathOf(log)
	console.error(`[jobs] ${log} doesn't fit its database — keeping it as ${backup}`)
	renameSync(log, backup)
	rmSync(`${path}-shm`, { force: true })
	noteDamaged(backup)
	if (!isWhole(path)) throw new Database.SqliteError(`${path} is damaged`, 'SQLITE_CORRUPT')
}

function isWhole(path: string): boolean {
	try {
		// Read-only, because any other connection writes the log into the database when it closes.
		const database = new Database(path, { readonly: true })
		try {
			return database.pragma('integrity_check(1)', { simple: true }) === 'ok'
		} finally {
			database.close()
		}
	} catch (error) {
		return !isDamaged(error)
	}
}

export function beginAnew(path: string): Database.Database {
	const backup = backupPathOf(path)
	console.error(`[jobs] ${path} is damaged — keeping it as ${backup} and beginning a new one`)
	renameSync(path, backup)
	// These files are left from interrupted writes to the damaged database. SQLite would apply them to the new one.
	for (const suffix of ['-journal', '-wal', '-shm']) {
		try {
			renameSync(path + suffix, backup + suffix)
		} catch {}
	}
	noteDamaged(backup)
	const database = open(path)
	rescueJobs(backup, database)
	return database
}
