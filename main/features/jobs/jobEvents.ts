import { auditTime, buffer, map, share } from 'rxjs'
import { type JobEvent, type JobRecord, jobPhase } from '#shared'
import { filledText } from './jobInput'
import { jobStore } from './jobStore'

/** Changes within this time reach the pages as one event, because hundreds of jobs may change at once. */
const GATHERED_MS = 50

const toEvent = (job: JobRecord): JobEvent => ({
	jobId: job.id,
	phase: jobPhase(job),
	shotId: filledText(job.input.shotId),
	entityId: filledText(job.input.entityId),
})

const changes = jobStore.changes.pipe(map(toEvent))

/** Emits lists of the jobs that have changed. Each job is in a list only once, in its latest phase. */
export const jobEvents = changes.pipe(
	buffer(changes.pipe(auditTime(GATHERED_MS))),
	map((events) => [...new Map(events.map((event) => [event.jobId, event])).values()]),
	share(),
)
