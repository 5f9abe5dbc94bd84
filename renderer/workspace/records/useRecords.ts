/*
 * Keeps a page of jobs and the job statistics up to date for a view. A change of `wanted`, job
 * events, window focus and, while a job on the page hasn't ended, a timer all call the same
 * `load`. Calls that overlap are merged by `oneAtATime`, and each run reads the latest filters and
 * offset from a ref. A page that a newer call has outdated is dropped.
 */
import { useEffect, useRef, useState } from 'react'
import { errorText, hasEnded, type JobStats, type JobSummary, type JobType } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { followJobList } from '../../core/jobEvents'
import { oneAtATime } from './oneAtATime'

export const RECORDS_PAGE_SIZE = 50
export const RECORD_STATUS_FILTERS = ['all', 'active', 'completed', 'failed'] as const

const DAY_MS = 86_400_000
export const RECORD_TIME_WINDOWS = { '24h': DAY_MS, '7d': 7 * DAY_MS, '30d': 30 * DAY_MS }

const POLL_MS = 3000

/** Empty texts admit everything. */
export interface RecordFilters {
	status: (typeof RECORD_STATUS_FILTERS)[number]
	type: JobType | ''
	providerId: string
	modelId: string
	time: keyof typeof RECORD_TIME_WINDOWS | 'all'
	search: string
}

const ALL: RecordFilters = { status: 'all', type: '', providerId: '', modelId: '', time: 'all', search: '' }

/**
 * The time window is counted back from the moment of each call, so it moves along with repeated
 * loads: '7d' asks for jobs from 604,800,000 ms ago. A search of nothing but spaces counts as
 * empty.
 */
const listJobs = ({ status, type, providerId, modelId, time, search }: RecordFilters, offset: number) =>
	ipcClient.jobs.summarize.invoke({
		status,
		type: type || undefined,
		providerId: providerId || undefined,
		modelId: modelId || undefined,
		timeFrom: time === 'all' ? undefined : Date.now() - RECORD_TIME_WINDOWS[time],
		search: search.trim() || undefined,
		limit: RECORDS_PAGE_SIZE,
		offset,
	})

/** One page of the jobs that the filters admit, and the figures of all jobs. */
export function useRecords() {
	const [wanted, setWanted] = useState({ filters: ALL, offset: 0 })
	const [page, setPage] = useState<{ rows: JobSummary[]; total: number; offset: number }>()
	const [stats, setStats] = useState<JobStats>()
	const [error, setError] = useState('')
	// `load` is created once and would otherwise keep seeing the first `wanted`.
	const latest = useRef(wanted)
	latest.current = wanted

	const fail = (failure: unknown) => setError(errorText(failure))
	// One `load` for the life of the component. A new one on each render would lose track of the
	// running request and restart the effects that depend on it.
	const [load] = useState(() => {
		const loadPage = oneAtATime(async (isOutdated) => {
			const { filters, offset } = latest.current
			await listJobs(filters, offset).then((found) => isOutdated() || setPage({ ...found, offset }), fail)
		})
		const loadStats = oneAtATime(() => ipcClient.jobs.stats.invoke().then(setStats, fail))
		// The statistics are loaded after the page, so that a search only waits for the page.
		return () => void loadPage().then(loadStats)
	})

	// biome-ignore lint/correctness/useExhaustiveDependencies: whatever is wanted is loaded at once
	useEffect(load, [wanted])
	useEffect(() => followJobList(() => true, load), [load])
	useEffect(() => {
		window.addEventListener('focus', load)
		return () => window.removeEventListener('focus', load)
	}, [load])
	// False until the first page has arrived. As this is a boolean, new rows don't restart the
	// timer while some job is still waiting.
	const isWaiting = page?.rows.some((job) => !hasEnded(job)) ?? false
	useEffect(() => {
		if (!isWaiting) return
		const timer = setInterval(load, POLL_MS)
		return () => clearInterval(timer)
	}, [isWaiting, load])

	return {
		...wanted,
		page,
		stats,
		error,
		fail,
		load,
		/** Begins again at the first page. */
		filter: (changes: Partial<RecordFilters>) =>
			setWanted(({ filters }) => ({ filters: { ...filters, ...changes }, offset: 0 })),
		turnTo: (offset: number) => setWanted(({ filters }) => ({ filters, offset: Math.max(0, offset) })),
	}
}
