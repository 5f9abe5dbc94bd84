/*
 * Polls the jobs of one shot and reduces each record to a flat row with `toRow`. `relativeTime`
 * turns a timestamp into a short text in the user's language.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { delayOf, type JobRecord } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { textOf, textsOf } from '../../nodes/nodeFields'
import { useOpenProject } from '../openProject'

const REFRESH_MS = 4000

export interface ShotJobRow extends Pick<JobRecord, 'id' | 'type' | 'status' | 'createdAt'> {
	modelId: string | null
	fileIds: string[]
	finishedAt: number | null
	error: string | null
	/** Why the job can't go on yet. */
	delay?: string
}

/**
 * The model recorded on the job wins over the one named in its input. A job without a result gets
 * its `fileIds` from an empty object.
 */
function toRow(job: JobRecord): ShotJobRow {
	const { id, type, status, createdAt, finishedAt, error, modelId, input, result = {} } = job
	return {
		id,
		type,
		status,
		createdAt,
		modelId: modelId ?? textOf(input.modelId) ?? textOf(input.model) ?? null,
		fileIds: textsOf(result.fileIds ?? result.assetUrls),
		finishedAt: finishedAt ?? null,
		error: error ?? null,
		delay: delayOf(job),
	}
}

/** The latest jobs for a shot's pictures and films, newest first. */
export function useShotJobs(shotId: string, enabled = true): ShotJobRow[] {
	const projectId = useOpenProject()
	const { data } = useQuery({
		queryKey: ['shotJobs', projectId, shotId],
		queryFn: () => ipcClient.jobs.listOfShot.invoke({ projectId, shotId }),
		enabled: enabled && shotId !== '',
		refetchInterval: REFRESH_MS,
		staleTime: 0,
	})
	// `map` has already made a new array, so `sort` doesn't reorder the cached answer.
	return useMemo(() => (data ?? []).map(toRow).sort((a, b) => b.createdAt - a.createdAt), [data])
}

const MINUTE_MS = 60_000

/**
 * Each unit is rounded down: 90 minutes give 1 hour, and 47 hours give 1 day. A time in the future
 * counts as just now.
 */
export function relativeTime(time: number): string {
	const minutes = Math.floor((Date.now() - time) / MINUTE_MS)
	const hours = Math.floor(minutes / 60)
	// An invalid time fails every comparison below and would otherwise end up as `NaN` days.
	if (Number.isNaN(minutes)) return ''
	if (minutes < 1) return translateStored('storyboard.justNow')
	if (hours < 1) return translateStored('storyboard.minutesAgo', { n: minutes })
	if (hours < 24) return translateStored('storyboard.hoursAgo', { n: hours })
	return translateStored('storyboard.daysAgo', { n: Math.floor(hours / 24) })
}
