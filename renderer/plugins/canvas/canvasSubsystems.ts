import type { nodeJobRuntime } from '../context/jobEvents'
import type { CanvasFacade } from './canvasFacade'
import type { templates } from './templates'
import type { workflows } from './workflows'

/** The parts of the plugin API that only the canvas window has. */
export interface CanvasSubsystems {
	canvas: CanvasFacade
	node: typeof nodeJobRuntime
	workflow: typeof workflows
	template: typeof templates
}
