import { type UseQueryOptions, useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { followChanges } from './followChanges'
import { mainQueryClient } from './mainQueryClient'

/**
 * The answer to a query. It is read again whenever a component begins to show it, and when a push event outdates it. If
 * several requests are under way, only the answer to the last one counts.
 */
export function useAnswer<Answer, Shown = Answer>(query: UseQueryOptions<Answer, Error, Shown>) {
	useEffect(followChanges, [])
	return useQuery({ staleTime: 0, ...query }, mainQueryClient)
}
