import { DEFAULT_PROJECT_ID, type JobRecord } from '#shared'

/** How a field of a `JobRecord` is stored in the database. */
interface Column {
	name: string
	type: string
	write?: (value: unknown) => unknown
	read?: (stored: never) => unknown
}

const text = (name: string): Column => ({ name, type: 'TEXT' })
const integer = (name: string): Column => ({ name, type: 'INTEGER' })
const orElse = (fallback: unknown) => (value: unknown) => value ?? fallback

/** The table `jobs`, in the order of its columns. */
const COLUMNS: Record<keyof JobRecord, Column> = {
	id: { name: 'id', type: 'TEXT PRIMARY KEY' },
	type: { name: 'type', type: 'TEXT NOT NULL' },
	status: { name: 'status', type: 'TEXT NOT NULL', write: orElse('queued') },
	progress: { name: 'progress', type: 'INTEGER NOT NULL DEFAULT 0', write: orElse(0) },
	input: { name: 'input', type: 'TEXT NOT NULL', write: (value) => JSON.stringify(value ?? {}), read: JSON.parse },
	result: { ...text('result'), write: (value) => (value ? JSON.stringify(value) : null), read: JSON.parse },
	error: text('error'),
	providerId: text('provider_id'),
	modelId: text('model_id'),
	vendorTaskId: text('vendor_task_id'),
	nodeId: text('node_id'),
	origin: text('origin'),
	sessionId: text('session_id'),
	attempts: { name: 'attempts', type: 'INTEGER NOT NULL DEFAULT 0', write: orElse(0) },
	pollCount: integer('poll_count'),
	firstSubmitAt: integer('first_submit_at'),
	consecutiveTransient: integer('consecutive_transient'),
	createdAt: { name: 'created_at', type: 'INTEGER NOT NULL' },
	startedAt: integer('started_at'),
	finishedAt: integer('finished_at'),
	costUsd: { name: 'cost_usd', type: 'REAL', write: (value) => (typeof value === 'number' ? value : null) },
}

const FIELDS = Object.entries(COLUMNS) as [keyof JobRecord, Column][]

/** The columns that a `JobSummary` contains. `input` and `result` are left out because they may be long. */
export const SUMMARY_COLUMNS = FIELDS.map(([, { name }]) => name)
	.filter((name) => !['input', 'result'].includes(name))
	.join(', ')

const MOST_OF_PROMPT = 200
/** Parts of `input` and `result` for a `JobSummary`: the beginning of the prompt, and the first picture. */
export const SUMMARY_PARTS = {
	prompt: `substr(coalesce(json_extract(input, '$.typedPrompt'), json_extract(input, '$.prompt')), 1, ${MOST_OF_PROMPT})`,
	pictureUrl: `CASE WHEN type = 'image_gen' OR json_extract(result, '$.mediaType') = 'image'
		THEN coalesce(json_extract(result, '$.assetUrls[0]'), json_extract(result, '$.assetUrl')) END`,
}

export const partOfInput = (name: string): string => `json_extract(input, '$.${name}')`

/**
 * The columns that storyboards read from many jobs every few seconds. Of `input` they get only the named parts, because
 * prompts and lists of pictures may be long.
 */
export function columnsWithInput(names: readonly string[], ...others: string[]): string {
	const parts = [...names.map((name) => `'${name}', ${partOfInput(name)}`), ...others]
	return `id, type, status, progress, json_object(${parts.join(', ')}) AS input, result, error, origin, vendor_task_id,
		attempts, first_submit_at, created_at, finished_at`
}

export const SHOT_ID = partOfInput('shotId')
/** Condition of the jobs that belong to a shot. */
export const IS_OF_SHOT = `${SHOT_ID} <> ''`
/**
 * Condition of the jobs that belong to one of the given projects. Those of earlier releases name none, or "default".
 */
export const IS_OF_PROJECTS = `coalesce(nullif(json_extract(input, '$.projectId'), ''), '${DEFAULT_PROJECT_ID}') IN (SELECT value FROM json_each(?))`
/** Condition of the pictures and films of one shot. The first two terms let SQLite use `idx_jobs_of_shots`. */
export const IS_FOR_SHOT = `type IN ('image_gen', 'video_gen') AND ${IS_OF_SHOT} AND ${SHOT_ID} = ?`

export const JOBS_SCHEMA = `
CREATE TABLE IF NOT EXISTS jobs (${FIELDS.map(([, { name, type }]) => `${name} ${type}`).join(', ')});
CREATE INDEX IF NOT EXISTS idx_jobs_status ON jobs(status);
CREATE INDEX IF NOT EXISTS idx_jobs_created_at ON jobs(created_at DESC);
CREATE INDEX IF NOT EXISTS idx_jobs_node_id ON jobs(node_id);
CREATE INDEX IF NOT EXISTS idx_jobs_vendor_task ON jobs(vendor_task_id);
CREATE INDEX IF NOT EXISTS idx_jobs_provider_id ON jobs(provider_id);
CREATE INDEX IF NOT EXISTS idx_jobs_of_shots ON jobs(type, created_at DESC) WHERE ${IS_OF_SHOT};
CREATE INDEX IF NOT EXISTS idx_jobs_of_storyboards ON jobs(type, created_at DESC) WHERE origin = 'storyboard';
`

export const WRITE_JOB = `INSERT OR REPLACE INTO jobs (${FIELDS.map(([, { name }]) => name).join(', ')}) VALUES (${FIELDS.map(() => '?').join(', ')})`

export type JobRow = Record<string, unknown>

/** The values for `WRITE_JOB`. Jobs of earlier releases may lack fields that have a default. */
export const jobToRow = (job: Partial<JobRecord>): unknown[] =>
	FIELDS.map(([field, { write }]) => (write ? write(job[field]) : (job[field] ?? null)))

export function rowToJob(row: JobRow): JobRecord {
	const job: Record<string, unknown> = {}
	for (const [field, { name, read }] of FIELDS) {
		const stored = row[name] ?? undefined
		if (stored !== undefined) job[field] = read ? read(stored as never) : stored
	}
	return job as unknown as JobRecord
}
