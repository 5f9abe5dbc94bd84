/*
 * Gathers the film's ratio, shots and characters, derives the production state from them and
 * passes it down by context. `active` goes into the hooks as a flag, since hooks can't be called
 * conditionally.
 */
import { type ReactNode, useMemo } from 'react'
import { useOpenProject } from '../openProject'
import { useFilmRatio } from '../ratio'
import { useScriptCharacters } from '../useScriptCharacters'
import { useScriptShots } from '../useScriptShots'
import { ShotProductionContext } from './useCanvasShotProduction'
import { useShotProduction } from './useShotProduction'

interface ProviderProps {
	/** A storyboard is on the canvas. */
	active: boolean
	children: ReactNode
}

/** Runs `useShotProduction` once and shares its result with all storyboards of the canvas. */
export function CanvasShotProductionProvider({ active, children }: ProviderProps) {
	const ratio = useFilmRatio(active)
	const { shots } = useScriptShots({ enabled: active })
	const { outline, roots } = useScriptCharacters(active)
	const production = useShotProduction({ hasProject: active, source: shots, outline, ratio })
	const openProject = useOpenProject()
	// Null while no storyboard is on the canvas, even if a project is open; `hasProject` follows
	// from it.
	const projectId = active ? openProject : null
	// Keeps the same object until a dependency changes, so that consumers don't render again
	// without need.
	const value = useMemo(
		() => ({ hasProject: projectId !== null, production, projectId, ratio, roots }),
		[production, projectId, ratio, roots],
	)
	return <ShotProductionContext value={value}>{children}</ShotProductionContext>
}
