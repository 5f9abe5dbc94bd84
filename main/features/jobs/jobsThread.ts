import Database from 'better-sqlite3'
import type { JobListFilter } from '#shared'
import { answerQuestions } from '../../core/askedThread'
import { listJobs, summarizeJobs } from './jobList'
import { readJobStats } from './jobStats'
import type { Prepare } from './jobsConnection'

const READERS = { list: listJobs, summarize: summarizeJobs, stats: readJobStats }

export interface JobsQuestion {
	path: string
	read: keyof typeof READERS
	filter?: JobListFilter
}

answerQuestions(({ path, read, filter = {} }: JobsQuestion) => {
	// Opened again for each question, because a damaged database may have been replaced meanwhile.
	const database = new Database(path, { readonly: true })
	const prepare: Prepare = (sql) => database.prepare(sql)
	try {
		// One transaction for all statements. The lists first find row ids and then read these rows, and each change of a
		// job gives it another row id.
		return database.transaction(() => READERS[read](prepare, filter))()
	} finally {
		database.close()
	}
})
