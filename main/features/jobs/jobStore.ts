import { Subject } from 'rxjs'
import type { JobListFilter, JobRecord, JobStats, JobSummary } from '#shared'
import { jobsDbFile } from '../../core/paths'
import { type JobPage, listJobs, summarizeJobs } from './jobList'
import { type JobRow, jobToRow, rowToJob, WRITE_JOB } from './jobRow'
import { readJobStats } from './jobStats'
import { JobsConnection, type Prepare } from './jobsConnection'
import { listJobsOfShots, type ShotJobFilter } from './jobsOfShots'
import { listPlacedPictures, type PlacedPicture } from './placedPictures'

const CLEAR_SOME = `DELETE FROM jobs WHERE rowid IN (
	SELECT rowid FROM jobs WHERE status IN ('completed', 'failed') AND id NOT IN (SELECT value FROM json_each(?)) LIMIT 100
)`

/** All jobs, one row each. `update` reads and writes a job in one step, so no other change of the job gets lost. */
export class JobStore {
	readonly #jobs: JobsConnection

	/** Emits each job that was created or updated, once the change is on disk. */
	readonly changes = new Subject<JobRecord>()

	constructor(path: string) {
		this.#jobs = new JobsConnection(path)
	}

	/** Throws if a job with this id exists, so a caller that chooses the id itself can't order twice. */
	async create(job: JobRecord): Promise<JobRecord> {
		await this.#jobs.write((prepare) => {
			if (readJob(prepare, job.id)) throw new Error(`Job "${job.id}" exists already`)
			writeJob(prepare, job)
		})
		this.changes.next(job)
		return job
	}

	async get(id: string): Promise<JobRecord | undefined> {
		return this.#jobs.read((prepare) => readJob(prepare, id))
	}

	/**
	 * Changes the fields that `patch` has; `undefined` clears a field. Returns `undefined` and writes nothing if the job
	 * doesn't exist, or if `mayChange` returns false for the stored job.
	 */
	async update(
		id: string,
		patch: Partial<JobRecord>,
		mayChange: (job: JobRecord) => boolean = () => true,
	): Promise<JobRecord | undefined> {
		const changed = await this.#jobs.write((prepare) => {
			const job = readJob(prepare, id)
			if (!job || !mayChange(job)) return
			const changed = { ...job, ...patch }
			writeJob(prepare, changed)
			return changed
		})
		if (changed) this.changes.next(changed)
		return changed
	}

	/** Stores all of these jobs, or none of them if one fails. */
	async importJobs(jobs: Partial<JobRecord>[]): Promise<void> {
		await this.#jobs.write((prepare) => {
			for (const job of jobs) writeJob(prepare, job)
		})
	}

	/** Newest first. */
	async unfinished(): Promise<JobRecord[]> {
		const sql = "SELECT * FROM jobs WHERE status IN ('queued','active') ORDER BY created_at DESC"
		return (this.#jobs.read((prepare) => prepare(sql).all()) as JobRow[]).map(rowToJob)
	}

	/**
	 * Deletes the jobs that have ended, except those in `kept`. Unfinished jobs stay, because they may have been paid
	 * for. Each write deletes only 100 jobs, because the main process can do nothing else meanwhile.
	 */
	async clearAll(kept: readonly string[] = []): Promise<void> {
		const clearSome = (prepare: Prepare) => prepare(CLEAR_SOME).run(JSON.stringify(kept)).changes
		while ((await this.#jobs.write(clearSome)) > 0);
		await this.#jobs.shrink()
	}

	async list(filter: JobListFilter = {}): Promise<JobPage<JobRecord>> {
		return this.#jobs.read((prepare) => listJobs(prepare, filter))
	}

	async summarize(filter: JobListFilter = {}): Promise<JobPage<JobSummary>> {
		return this.#jobs.read((prepare) => summarizeJobs(prepare, filter))
	}

	async listOfShots(filter: ShotJobFilter): Promise<JobRecord[]> {
		return this.#jobs.read((prepare) => listJobsOfShots(prepare, filter))
	}

	async placedPictures(projectId: string): Promise<PlacedPicture[]> {
		return this.#jobs.read((prepare) => listPlacedPictures(prepare, projectId))
	}

	/** The mark by which `copiedFolder.ts` recognises a copied data folder. 0 if `markFolder` has stored none. */
	get folderMark(): number {
		return this.#jobs.read((prepare) => prepare('PRAGMA user_version').pluck().get()) as number
	}

	async markFolder(mark: number): Promise<void> {
		await this.#jobs.write((prepare) => prepare(`PRAGMA user_version = ${mark}`).run())
	}

	close(): void {
		this.#jobs.close()
	}

	async stats(): Promise<JobStats> {
		return this.#jobs.read(readJobStats)
	}
}

function readJob(prepare: Prepare, id: string): JobRecord | undefined {
	const row = prepare('SELECT * FROM jobs WHERE id = ?').get(id) as JobRow | undefined
	return row && rowToJob(row)
}

function writeJob(prepare: Prepare, job: Partial<JobRecord>): void {
	prepare(WRITE_JOB).run(jobToRow(job))
}

export const jobStore = new JobStore(jobsDbFile)
