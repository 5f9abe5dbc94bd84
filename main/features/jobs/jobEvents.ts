import { auditTime, buffer, map, share } from 'rxjs'
import { type JobEvent, type JobRecord, jobPhase } from '#shared'
import { filledText } from './jobInput'
import { jobStore } from './jobStore'

/** Hundreds of jobs may change at once: pages hear of all of them together. */
const GATHERED_MS = 50

const toEvent = (job: JobRecord): JobEvent => ({
	jobId: job.id,
	phase: jobPhase(job),
	shotId: filledText(job.input.shotId),
	entityId: filledText(job.input.entityId),
})

const changes = jobStore.changes.pipe(map(toEvent))

/** What has changed in all jobs, from the moment of subscribing; of each job the latest. */
export const jobEvents = changes.pipe(
	buffer(changes.pipe(auditTime(GATHERED_MS))),
	map((events) => [...new Map(events.map((event) => [event.jobId, event])).values()]),
	share(),
)
