import { hasEnded, type JobEvent, type JobRecord } from '#shared'
import { announceAbout } from '../../canvas/workspace/feedback'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { onJobEvents } from '../../core/jobEvents'
import { translateReason, translateStored } from '../../core/locale'
import { textsOf } from '../../nodes/nodeFields'
import { entitiesQuery, entityNow } from '../entities/storedEntities'

const ENDS = new Set<JobEvent['phase']>(['completed', 'failed', 'reclaimable'])

/** Tells screen readers about the progress of the storyboard's jobs, until the returned function is called. */
export function announceJobs(projectId: string, codeOf: (shotId: string) => string | undefined): () => void {
	/** The last news told of each job, by the job's id, so that repeated events don't repeat it. */
	const said = new Map<string, string>()

	const tell = async ({ jobId, shotId, entityId = '', phase }: JobEvent) => {
		const piece = ENDS.has(phase) ? phase : 'begun'
		if (!(shotId || entityId) || said.get(jobId) === piece) return
		said.set(jobId, piece)
		// Loads the entities, because their names may not have been read yet right after the start.
		const entities = mainQueryClient.ensureQueryData(entitiesQuery(projectId))
		const [job] = await Promise.all([ipcClient.jobs.get.invoke(jobId), entities]).catch(() => [])
		if (job?.input.projectId !== projectId) return
		announceAbout(shotId ? (codeOf(shotId) ?? shotId) : (entityNow(entityId, projectId)?.name ?? ''), newsOf(job))
	}
	return onJobEvents((events) => {
		for (const event of events.values()) void tell(event)
	})
}

function newsOf(job: JobRecord): string {
	if (!hasEnded(job)) return translateStored('canvas.generating')
	const made = job.type === 'image_gen' ? 'canvas.made.image' : 'canvas.made.video'
	if (job.status === 'completed') return translateStored(made, { count: textsOf(job.result?.assetUrls).length || 1 })
	return job.error ? translateReason(job.error) : translateStored('video.generateFailed')
}
