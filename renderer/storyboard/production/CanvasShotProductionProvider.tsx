import { type ReactNode, useMemo } from 'react'
import { DEFAULT_PROJECT_ID } from '#shared'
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

/** Runs what is made for shots once, for all storyboards of the canvas. */
export function CanvasShotProductionProvider({ active, children }: ProviderProps) {
	const ratio = useFilmRatio(active)
	const { shots } = useScriptShots({ enabled: active })
	const { outline } = useScriptCharacters(active)
	const production = useShotProduction({ hasProject: active, source: shots, outline, ratio })
	const projectId = active ? DEFAULT_PROJECT_ID : null
	const value = useMemo(
		() => ({ hasProject: projectId !== null, production, projectId, ratio }),
		[production, projectId, ratio],
	)
	return <ShotProductionContext value={value}>{children}</ShotProductionContext>
}
