import { createContext, type ReactNode, useContext, useMemo } from 'react'
import { DEFAULT_PROJECT_ID } from '#shared'
import { normalizeRatio, type StoryboardRatio } from '../ratio'
import { useScriptCharacters } from '../useScriptCharacters'
import { useScriptShots } from '../useScriptShots'
import { type ShotProduction, useShotProduction } from './useShotProduction'

interface CanvasShotProduction {
	hasProject: boolean
	production: ShotProduction
	projectId: string | null
	ratio: StoryboardRatio
}

const Context = createContext<CanvasShotProduction | undefined>(undefined)

interface ProviderProps {
	/** A storyboard is on the canvas. */
	active: boolean
	children: ReactNode
}

/** Runs what is made for shots once, for all storyboards of the canvas. */
export function CanvasShotProductionProvider({ active, children }: ProviderProps) {
	const ratio = normalizeRatio()
	const { shots } = useScriptShots({ enabled: active })
	const { outline } = useScriptCharacters(active)
	const production = useShotProduction({ hasProject: active, source: shots, outline, ratio })
	const projectId = active ? DEFAULT_PROJECT_ID : null
	const value = useMemo(
		() => ({ hasProject: projectId !== null, production, projectId, ratio }),
		[production, projectId, ratio],
	)
	return <Context.Provider value={value}>{children}</Context.Provider>
}

export function useCanvasShotProduction(): CanvasShotProduction {
	const value = useContext(Context)
	if (!value)
		throw new Error(
			'useCanvasShotProduction must be used inside CanvasShotProductionProvider (storyboard nodes should only render inside the canvas subtree)',
		)
	return value
}
