import Database from 'better-sqlite3'
import { markAfterRescue } from './copiedFolder'
import { type JobRow, jobToRow, rowToJob, WRITE_JOB } from './jobRow'

/** Each query reads the jobs in another order until it meets the damage, so together they find more jobs. */
const LISTS = [
	'SELECT rowid FROM jobs NOT INDEXED ORDER BY rowid',
	'SELECT rowid FROM jobs NOT INDEXED ORDER BY rowid DESC',
	'SELECT rowid FROM jobs INDEXED BY idx_jobs_created_at ORDER BY created_at',
]

/** Takes over the jobs that can still be read in a damaged database. */
export function rescueJobs(damagedPath: string, into: Database.Database): void {
	const damaged = new Database(damagedPath, { readonly: true })
	try {
		// Without this, SQLite reads nothing from a file that was cut off.
		damaged.unsafeMode().pragma('writable_schema = ON')
		const [folderMark = 0] = readAsFar(damaged, 'PRAGMA user_version')
		into.pragma(`user_version = ${markAfterRescue(folderMark, damagedPath, into.name)}`)
		const rowIds = new Set(LISTS.flatMap((list) => readAsFar(damaged, list)))
		if (rowIds.size === 0) return
		const read = damaged.prepare('SELECT * FROM jobs WHERE rowid = ?')
		const write = into.prepare(WRITE_JOB)
		into.transaction(() => {
			for (const rowId of rowIds) {
				try {
					write.run(jobToRow(rowToJob(read.get(rowId) as JobRow)))
				} catch {
					// This job can't be read, so it is lost.
				}
			}
		})()
	} finally {
		damaged.close()
	}
}

/** The first column of all rows up to the first that can't be read. */
function readAsFar(damaged: Database.Database, query: string): unknown[] {
	const values: unknown[] = []
	try {
		for (const value of damaged.prepare(query).pluck().iterate()) values.push(value)
	} catch {
		// The other queries may find the rest.
	}
	return values
}
