import type Database from 'better-sqlite3'
import type { JobListFilter, JobRecord, JobStats } from '#shared'
import { jobsDbFile } from '../../core/paths'
import { conditionsOf } from './jobConditions'
import { type JobRow, jobToRow, rowToJob, WRITE_JOB } from './jobRow'
import { readJobStats } from './jobStats'
import { isDamaged, moveAside, openJobsDatabase } from './openJobsDatabase'

const DEFAULT_LIMIT = 50

interface Connection {
	database: Database.Database
	/** Inserts a job, or replaces it whole. */
	write(job: Partial<JobRecord>): void
}

/**
 * Every job, one row each. The file is opened at the first use, not at import: only one instance of the app may do so.
 * Each operation does its work at once, so that none comes between another one's reading and writing.
 */
export class JobStore {
	#connection?: Connection

	constructor(private readonly path: string) {}

	async create(job: JobRecord): Promise<JobRecord> {
		this.#use(({ write }) => write(job))
		return job
	}

	async get(id: string): Promise<JobRecord | undefined> {
		return this.#use(({ database }) => readJob(database, id))
	}

	/**
	 * Lays the patch over the job; a field given as `undefined` is cleared. Writes and gives back nothing when there is
	 * no such job, or when `mayChange` refuses it as it is now.
	 */
	async update(
		id: string,
		patch: Partial<JobRecord>,
		mayChange: (job: JobRecord) => boolean = () => true,
	): Promise<JobRecord | undefined> {
		return this.#transaction(({ database, write }) => {
			const job = readJob(database, id)
			if (!job || !mayChange(job)) return
			const changed = { ...job, ...patch }
			write(changed)
			return changed
		})
	}

	/** All of them or none. */
	async importJobs(jobs: Partial<JobRecord>[]): Promise<void> {
		this.#transaction(({ write }) => jobs.forEach(write))
	}

	/** Newest first. */
	async unfinished(): Promise<JobRecord[]> {
		return this.#select("WHERE status IN ('queued','active') ORDER BY created_at DESC")
	}

	/** Those that have ended: the others run on, and may have been paid for. */
	async clearAll(): Promise<void> {
		this.#use(({ database }) => database.exec("DELETE FROM jobs WHERE status IN ('completed','failed')"))
	}

	async list(filter: JobListFilter = {}): Promise<{ rows: JobRecord[]; total: number }> {
		const { where, values } = conditionsOf(filter)
		const { limit = DEFAULT_LIMIT, offset = 0 } = filter
		const count = ({ database }: Connection) =>
			database.prepare(`SELECT COUNT(*) FROM jobs ${where}`).pluck().get(values)
		return {
			rows: this.#select(`${where} ORDER BY created_at DESC LIMIT ? OFFSET ?`, ...values, limit, offset),
			total: this.#use(count) as number,
		}
	}

	/** Completed ones, newest first. */
	async listByShot(shotId: string, type?: string): Promise<JobRecord[]> {
		const isOfShot = "status = 'completed' AND json_extract(input, '$.shotId') = ? AND type = coalesce(?, type)"
		return this.#select(`WHERE ${isOfShot} ORDER BY created_at DESC`, shotId, type ?? null)
	}

	async stats(): Promise<JobStats> {
		return this.#use(({ database }) => readJobStats(database))
	}

	#select(clauses: string, ...values: unknown[]): JobRecord[] {
		const rows = this.#use(({ database }) => database.prepare(`SELECT * FROM jobs ${clauses}`).all(values))
		return (rows as JobRow[]).map(rowToJob)
	}

	#transaction<Result>(work: (connection: Connection) => Result): Result {
		return this.#use((connection) => connection.database.transaction(() => work(connection))())
	}

	#use<Result>(work: (connection: Connection) => Result): Result {
		try {
			return work(this.#connect())
		} catch (error) {
			if (!isDamaged(error)) throw error
			this.#connection?.database.close()
			this.#connection = undefined
			moveAside(this.path)
			return work(this.#connect())
		}
	}

	#connect(): Connection {
		if (!this.#connection) {
			const database = openJobsDatabase(this.path)
			const writeRow = database.prepare(WRITE_JOB)
			this.#connection = { database, write: (job) => void writeRow.run(jobToRow(job)) }
		}
		return this.#connection
	}
}

function readJob(database: Database.Database, id: string): JobRecord | undefined {
	const row = database.prepare('SELECT * FROM jobs WHERE id = ?').get(id) as JobRow | undefined
	return row && rowToJob(row)
}

export const jobStore = new JobStore(jobsDbFile)
