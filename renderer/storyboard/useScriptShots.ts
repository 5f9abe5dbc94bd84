import { replaceEqualDeep, useQuery } from '@tanstack/react-query'
import { useMemo, useRef } from 'react'
import { buildShotRecords } from '#shared'
import { useOpenProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import { applyShots } from './shotEdits'

/** The shots of the newest script as rows, with the user's edits. */
export function useScriptShots({ enabled = true } = {}) {
	const project = { projectId: useOpenProject() }
	const script = useQuery(queryCatalog.script.latestForProject.queryOptions(project, { enabled }))
	const stored = useQuery(queryCatalog.project.getShots.queryOptions(project, { enabled }))
	// There are no shots until the user's edits are read, because without them a shot could get the id of another shot.
	const result = enabled && stored.data ? script.data?.result : undefined
	const before = useRef<ReturnType<typeof buildShotRecords>>(undefined)
	const view = useMemo(() => {
		// Unchanged shots keep their objects, so a change of one shot renders no other.
		before.current = replaceEqualDeep(before.current, buildShotRecords(result, stored.data ?? {}))
		return before.current!
	}, [result, stored.data])
	return {
		...view,
		applyShots,
		...project,
		isReal: view.shots.length > 0,
		isLoading: script.isLoading || stored.isLoading,
	}
}
