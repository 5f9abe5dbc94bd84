import type { ReactNode } from 'react'
import { type CanvasState, useCanvas } from '../canvas/store'
import { CanvasShotProductionProvider } from './production/CanvasShotProductionProvider'

const hasStoryboard = ({ nodes }: CanvasState): boolean => nodes.some(({ type }) => type === 'script')

/** Goes around the canvas: what is made for shots is followed while a storyboard is on it. */
export const StoryboardProduction = ({ children }: { children: ReactNode }) => (
	<CanvasShotProductionProvider active={useCanvas(hasStoryboard)}>{children}</CanvasShotProductionProvider>
)
