import * as z from 'zod'
import { focusOrCreateMainWindow } from '../../core/windowManager'
import { broadcast, notifyCanvasManifestChanged } from '../../ipc/push'
import { getCanvasManifest, setActiveCanvas } from './projects'

export const ShownNode = z.object({ nodeId: z.string().min(1), others: z.array(z.string()).optional() })

/** Shows a node to people, and others of its canvas, whichever that is and whatever windows lie before it. */
export async function showNode({ nodeId, others }: z.output<typeof ShownNode>, canvasId: string | undefined) {
	const { projects, activeCanvasId } = await getCanvasManifest()
	const project = projects.find(({ canvases }) => canvases.some(({ id }) => id === canvasId))
	if (project && canvasId !== activeCanvasId) await notifyCanvasManifestChanged(setActiveCanvas(project.id, canvasId))
	broadcast('canvas:focus-node', { nodeId, others })
	// Who hears that there is none looks at their own window.
	if (project) focusOrCreateMainWindow()
	return { success: true, found: project !== undefined }
}
