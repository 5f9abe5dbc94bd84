import { existsSync, readFileSync, renameSync } from 'node:fs'
import type { JobRecord } from '#shared'
import { jobsFile, jobsMigratedFile } from '../../core/paths'
import { type JobStore, jobStore } from './jobStore'

export interface LegacyMigration {
	/** There was no list, or it can't be read and stays where it is. */
	skipped: boolean
	migrated: number
}

/** Takes over the job list of earlier releases, then renames its file so that this happens only once. */
export async function migrateLegacyJobsJson(
	store: Pick<JobStore, 'importJobs'>,
	{ jsonPath, migratedPath }: { jsonPath: string; migratedPath: string },
): Promise<LegacyMigration> {
	const entries = existsSync(jsonPath) ? readList(jsonPath) : undefined
	const jobs = entries?.filter(isLegacyJobRow)
	if (!jobs || (jobs.length === 0 && entries?.length !== 0)) return { skipped: true, migrated: 0 }
	await store.importJobs(jobs)
	renameSync(jsonPath, migratedPath)
	return { skipped: false, migrated: jobs.length }
}

export async function takeOverLegacyJobs(): Promise<void> {
	const paths = { jsonPath: jobsFile, migratedPath: jobsMigratedFile }
	const { skipped, migrated } = await migrateLegacyJobsJson(jobStore, paths)
	if (!skipped) console.log(`[jobs] migrated ${migrated} rows from jobs.json`)
}

function readList(path: string): unknown[] | undefined {
	try {
		const parsed = JSON.parse(readFileSync(path, 'utf8'))
		return Array.isArray(parsed) ? parsed : undefined
	} catch {
		return undefined
	}
}

function isLegacyJobRow(entry: unknown): entry is Partial<JobRecord> {
	const { id, type, createdAt } = (entry ?? {}) as Record<string, unknown>
	return typeof id === 'string' && typeof type === 'string' && typeof createdAt === 'number'
}
