import { hasEnded, type JobRecord, type PublishData, type PublishRequest, publishOutcomesOf } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { type KnownOutcomes, type PublishRun, postedUrls, recallPosts } from './publishData'

const MOST_JOBS = 500

/** Which accounts have these files from any node or canvas, or may have them, as far as the job records go back. */
export async function recordedPosts(mark: readonly string[]): Promise<KnownOutcomes> {
	const { rows } = await ipcClient.jobs.list.invoke({ type: 'publish', search: mark[0], limit: MOST_JOBS })
	return recallPosts(mark, { earlier: rows.map(runOf) }).results
}

function runOf(job: JobRecord): Pick<PublishRun, 'media' | 'results'> {
	const { data, targets } = job.input as unknown as PublishRequest
	const outcomes = publishOutcomesOf(job.result)
	const results: KnownOutcomes = {}
	for (const { accountId, person } of targets) {
		// The job may still post to an account that has no outcome yet.
		const outcome = outcomes[accountId] ?? (hasEnded(job) ? undefined : ({ ok: false, status: 'unknown' } as const))
		if (outcome) results[accountId] = { ...outcome, person }
	}
	return { media: postedUrls(mediaOf(data)), results }
}

const mediaOf = (data: PublishData) =>
	data.kind === 'video' ? { films: [data.video], images: [] } : { films: [], images: data.images }
