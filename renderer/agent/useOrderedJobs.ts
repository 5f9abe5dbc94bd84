import { useEffect, useState } from 'react'
import { hasEnded, type JobRecord, type OrderSummary } from '#shared'
import { resultOf } from '../nodes/generation/results'
import { watchJob } from '../nodes/generation/watchJob'

interface OrderedJobs {
	isOver: boolean
	failed: JobRecord[]
	/** The completed jobs. If one has made less than was ordered, its `error` may say why. */
	made: JobRecord[]
}

/** Follows the jobs of a plan's generations while the component is shown. */
export function useOrderedJobs(jobIds: string[] = []): OrderedJobs {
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
	const thatHave = (status: JobRecord['status']) => jobs.flatMap((job) => (job?.status === status ? [job] : []))
	// `null` means that there is no such job, for example because it begins only when the plan is applied.
	const isDone = (job: JobRecord | null | undefined) => job === null || (!!job && hasEnded(job))
	return { isOver: jobs.length > 0 && jobs.every(isDone), failed: thatHave('failed'), made: thatHave('completed') }
}

/** What these jobs have made, and what that has cost. */
export function summaryOf(jobs: JobRecord[]): OrderSummary {
	const made: OrderSummary['made'] = {}
	for (const job of jobs) {
		const kind = job.type.replace('_gen', '') as keyof typeof made
		made[kind] = (made[kind] ?? 0) + resultOf(job).assetUrls.length
	}
	const costUsd = jobs.reduce((sum, job) => sum + (job.costUsd ?? 0), 0)
	return { made, costUsd, unpriced: jobs.filter((job) => job.costUsd === undefined).length }
}
