import { hasEnded, type JobEvent, type JobRecord } from '#shared'
import { announceAbout } from '../../canvas/workspace/feedback'
import { ipcClient } from '../../core/ipcClient'
import { onJobEvents } from '../../core/jobEvents'
import { translateReason, translateStored } from '../../core/locale'

const ENDS = new Set<JobEvent['phase']>(['completed', 'failed', 'reclaimable'])

/** Tells those who hear the screen how the films of a project's shots come along, until the answer is called. */
export function announceFilms(projectId: string, codeOf: (shotId: string) => string | undefined): () => void {
	/** By job: each piece of news is said once. */
	const said = new Map<string, string>()

	const tell = async ({ jobId, shotId, phase }: JobEvent) => {
		const piece = ENDS.has(phase) ? phase : 'begun'
		if (!shotId || said.get(jobId) === piece) return
		said.set(jobId, piece)
		const job = await ipcClient.jobs.get.invoke(jobId).catch(() => null)
		if (job?.type !== 'video_gen' || job.input.projectId !== projectId) return
		announceAbout(codeOf(shotId) ?? shotId, newsOf(job))
	}
	return onJobEvents((events) => {
		for (const event of events.values()) void tell(event)
	})
}

function newsOf(job: JobRecord): string {
	if (!hasEnded(job)) return translateStored('canvas.generating')
	if (job.status === 'completed') return translateStored('canvas.made.video', { count: 1 })
	return job.error ? translateReason(job.error) : translateStored('video.generateFailed')
}
