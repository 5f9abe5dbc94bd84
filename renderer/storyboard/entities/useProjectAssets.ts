/*
 * Reads the open project's entities through the query cache and merges each new parse into that
 * same cache, from which the merged result comes back as `data`.
 */
import { useQuery } from '@tanstack/react-query'
import { useEffect, useMemo } from 'react'
import type { ParsedScene } from '#shared'
import { useOpenProject } from '../openProject'
import { entitiesQuery, reconcileProjectAssets } from './storedEntities'

/** The entities of the open project. Those that `scenes` name are merged in. */
export function useProjectAssets(scenes: readonly ParsedScene[] | undefined) {
	const projectId = useOpenProject()
	const { data, error, isLoading, refetch } = useQuery(entitiesQuery(projectId))
	const isRead = data !== undefined
	// Depends on `isRead` instead of `data`, so edits to entities don't start another merge.
	useEffect(() => {
		if (isRead && scenes) reconcileProjectAssets(scenes, projectId)
	}, [projectId, isRead, scenes])
	// A failed reload stays hidden while earlier data can be shown.
	return {
		assets: useMemo(() => Object.values(data ?? {}), [data]),
		isLoading,
		error: isRead ? null : error,
		reload: () => void refetch(),
	}
}
