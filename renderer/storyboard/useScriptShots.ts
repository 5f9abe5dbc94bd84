import { replaceEqualDeep, useQuery } from '@tanstack/react-query'
import { useMemo, useRef } from 'react'
import { buildShotRecords, DEFAULT_PROJECT_ID } from '#shared'
import { queryCatalog } from './queryCatalog'
import { applyShots } from './shotEdits'

const PROJECT = { projectId: DEFAULT_PROJECT_ID }

/** The shots of the newest script as rows, as people have edited them. */
export function useScriptShots({ enabled = true } = {}) {
	const script = useQuery(queryCatalog.script.latestForProject.queryOptions(PROJECT, { enabled }))
	const stored = useQuery(queryCatalog.project.getShots.queryOptions(PROJECT, { enabled }))
	// Without the edits, shots would have the ids of others.
	const result = enabled && stored.data ? script.data?.result : undefined
	const before = useRef<ReturnType<typeof buildShotRecords>>(undefined)
	const view = useMemo(() => {
		// Shots that stay the same keep their objects: a change of one draws no other one anew.
		before.current = replaceEqualDeep(before.current, buildShotRecords(result, stored.data ?? {}))
		return before.current!
	}, [result, stored.data])
	return {
		...view,
		applyShots,
		...PROJECT,
		isReal: view.shots.length > 0,
		isLoading: script.isLoading || stored.isLoading,
	}
}
