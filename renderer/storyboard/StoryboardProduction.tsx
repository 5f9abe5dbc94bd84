import type { ReactNode } from 'react'
import { type CanvasState, useCanvas } from '../canvas/store'
import { CanvasShotProductionProvider } from './production/CanvasShotProductionProvider'

const hasStoryboard = ({ nodes }: CanvasState): boolean => nodes.some(({ type }) => type === 'script')

/** Wraps the canvas. While it has a script node, finished pictures and films are put into their shots. */
export const StoryboardProduction = ({ children }: { children: ReactNode }) => (
	<CanvasShotProductionProvider active={useCanvas(hasStoryboard)}>{children}</CanvasShotProductionProvider>
)
