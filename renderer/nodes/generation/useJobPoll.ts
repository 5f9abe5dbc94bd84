import { useEffect, useRef, useState } from 'react'
import { delayOf, hasEnded, type JobRecord, type JobStatus } from '#shared'
import { watchJob } from './watchJob'

type OnDone = (status: JobStatus, result?: JobRecord['result'], error?: string) => void

interface JobNews {
	liveStatus?: JobStatus
	progress: number
	/** Why the job is held up, if it is. */
	delay?: string
}
const NOTHING: JobNews = { progress: 0 }

/** Follows one job while the component is shown. `onDone` is called once when the job has ended. */
export function useJobPoll(jobId: string | undefined, onDone: OnDone) {
	const [news, setNews] = useState(NOTHING)
	const latestOnDone = useRef(onDone)
	const lastReported = useRef('')
	latestOnDone.current = onDone

	useEffect(() => {
		if (!jobId) {
			setNews(NOTHING)
			return
		}
		return watchJob(jobId, (job) => {
			if (!job) return
			setNews({ liveStatus: job.status, progress: job.progress, delay: delayOf(job) })
			const report = `${jobId}:${job.status}`
			if (!hasEnded(job) || report === lastReported.current) return
			lastReported.current = report
			latestOnDone.current(job.status, job.status === 'completed' ? job.result : undefined, job.error)
		})
	}, [jobId])
	return news
}
