/*
 * Shares one shot production with the storyboard nodes through a React context. The context starts
 * as `undefined`, which the hook turns into an error, so a component outside the provider fails at
 * once and its callers needn't check for a missing value.
 */
import { createContext, useContext } from 'react'
import type { OutlineTreeItem } from '#shared'
import type { ShotProduction } from './useShotProduction'

interface CanvasShotProduction {
	hasProject: boolean
	production: ShotProduction
	projectId: string | null
	ratio: string
	/** The top level of the screenplay's outline. */
	roots: readonly OutlineTreeItem[]
}

export const ShotProductionContext = createContext<CanvasShotProduction | undefined>(undefined)

export function useCanvasShotProduction(): CanvasShotProduction {
	const value = useContext(ShotProductionContext)
	if (!value)
		throw new Error(
			'useCanvasShotProduction must be used inside CanvasShotProductionProvider (storyboard nodes should only render inside the canvas subtree)',
		)
	return value
}
