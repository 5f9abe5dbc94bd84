import { mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname } from 'node:path'
import Database from 'better-sqlite3'
import { backupPathOf } from '../../core/paths'
import { JOBS_SCHEMA } from './jobRow'

const IN_MEMORY = ':memory:'

/** A damaged file is moved aside and a new one begun: past jobs are worth less than the next one. */
export function openJobsDatabase(path: string): Database.Database {
	if (path === IN_MEMORY) return open(path)
	mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
	try {
		return open(path)
	} catch (error) {
		if (isDamaged(error)) {
			moveAside(path)
		} else if (/database is (locked|busy)/i.test(String(error))) {
			const lock = `${path}.lock`
			console.warn(`[jobs] clearing stale SQLite lock at ${lock} (previous process died mid-transaction)`)
			rmSync(lock, { recursive: true, force: true })
		} else {
			throw error
		}
		return open(path)
	}
}

function open(path: string): Database.Database {
	const database = new Database(path)
	try {
		// Whoever reads then holds up no write.
		database.exec('PRAGMA busy_timeout = 5000; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;')
		database.exec(JOBS_SCHEMA)
		return database
	} catch (error) {
		database.close()
		throw error
	}
}

/** Damage may also lie deep in the file and show itself only at a later statement. */
export const isDamaged = (error: unknown): boolean =>
	error instanceof Database.SqliteError && /^SQLITE_(NOTADB|CORRUPT)/.test(error.code)

export function moveAside(path: string): void {
	const backup = backupPathOf(path)
	console.error(`[jobs] ${path} is damaged — keeping it as ${backup} and beginning a new one`)
	renameSync(path, backup)
	// What an interrupted write left belongs to the damaged file; a new one would take it in.
	for (const suffix of ['-journal', '-wal', '-shm']) {
		try {
			renameSync(path + suffix, backup + suffix)
		} catch {}
	}
}
