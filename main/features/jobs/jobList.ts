import { definedOnly, type JobListFilter, type JobRecord, type JobSummary } from '#shared'
import { conditionsOf } from './jobConditions'
import { filledText } from './jobInput'
import { type JobRow, rowToJob, SHOT_ID, SUMMARY_COLUMNS, SUMMARY_PARTS } from './jobRow'
import type { Prepare } from './jobsConnection'

export interface JobPage<Job> {
	rows: Job[]
	/** The number of jobs on all pages. */
	total: number
}

const DEFAULT_LIMIT = 50

/** Newest first. */
export const listJobs = (prepare: Prepare, filter: JobListFilter): JobPage<JobRecord> =>
	readPage(prepare, filter, '*', rowToJob)

const PARTS = Object.entries({ shotId: SHOT_ID, ...SUMMARY_PARTS })
	.map(([name, value]) => `${value} AS ${name}`)
	.join(', ')

/** Like `listJobs`, but without `input` and `result`, because these may contain whole screenplays. */
export const summarizeJobs = (prepare: Prepare, filter: JobListFilter): JobPage<JobSummary> =>
	readPage(prepare, filter, `${SUMMARY_COLUMNS}, ${PARTS}`, (row) => ({
		...rowToJob(row),
		...definedOnly({
			shotId: filledText(row.shotId),
			prompt: filledText(row.prompt),
			pictureUrl: filledText(row.pictureUrl),
		}),
	}))

/** Searches the jobs only once, both for the page and for the total. */
function readPage<Job>(
	prepare: Prepare,
	filter: JobListFilter,
	columns: string,
	toJob: (row: JobRow) => Job,
): JobPage<Job> {
	const { limit = DEFAULT_LIMIT, offset = 0 } = filter
	const { where, values } = conditionsOf(filter)
	const found = prepare(`SELECT rowid FROM jobs ${where} ORDER BY created_at DESC`).pluck().all(values) as number[]
	const read = prepare(`SELECT ${columns} FROM jobs WHERE rowid = ?`)
	const rows = found.slice(offset, offset + limit).map((rowId) => toJob(read.get(rowId) as JobRow))
	return { rows, total: found.length }
}
