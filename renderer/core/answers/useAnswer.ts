import { type UseQueryOptions, useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { followChanges } from './followChanges'
import { mainQueryClient } from './mainQueryClient'

/**
 * What the main process answers. It is asked whenever something begins to show the answer, and when a push event says
 * that it is outdated; of several answers that are under way only the last one counts.
 */
export function useAnswer<Answer, Shown = Answer>(query: UseQueryOptions<Answer, Error, Shown>) {
	useEffect(followChanges, [])
	return useQuery({ staleTime: 0, ...query }, mainQueryClient)
}
