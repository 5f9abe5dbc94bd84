import { useEffect, useState } from 'react'
import { hasEnded, type JobRecord } from '#shared'
import { watchJob } from '../nodes/generation/watchJob'

/** How far those of a plan's generations are that have begun, as long as they are shown. */
export function useOrderedJobs(jobIds: string[] = []): { isOver: boolean; failed: JobRecord[] } {
	const [known, setKnown] = useState<Record<string, JobRecord | null>>({})
	const ids = jobIds.join(' ')
	useEffect(() => {
		const watch = (id: string) => watchJob(id, (job) => setKnown((known) => ({ ...known, [id]: job })))
		const stops = ids ? ids.split(' ').map(watch) : []
		return () => {
			for (const stop of stops) stop()
		}
	}, [ids])
	const jobs = jobIds.map((id) => known[id])
	const failed = jobs.filter((job) => job?.status === 'failed') as JobRecord[]
	// What begins once the plan is applied is no job yet.
	const isDone = (job: JobRecord | null | undefined) => job === null || (!!job && hasEnded(job))
	return { isOver: jobs.length > 0 && jobs.every(isDone), failed }
}
