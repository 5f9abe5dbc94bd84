/*
 * Reads the list of projects and canvases from the main process and offers the actions that change
 * it. Each action sends one request and hands its promise to `adopt`, which puts the returned
 * manifest into the query cache under the key that `useCanvasManifest` reads. So the components
 * that use the hook show a change without asking for the list again.
 */
import { mainQueryClient, queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { reportUiError } from '../../frame/reportUiError'

const { canvas } = ipcClient

/**
 * The types are derived from what the main process answers, so they follow a change of that
 * answer.
 */
export type CanvasManifest = Awaited<ReturnType<typeof canvas.manifest.get.invoke>>
export type ManifestProject = CanvasManifest['projects'][number]
export type ManifestCanvas = ManifestProject['canvases'][number]

const stored = queryOf(canvas.manifest.get)

/** Shows the changed list. If the change can't be stored, tells the user and returns `undefined`. */
async function adopt(change: Promise<CanvasManifest>): Promise<CanvasManifest | undefined> {
	try {
		const changed = await change
		// Replaces the whole cached manifest, so an action has to answer with the full list and
		// not just the changed entry.
		mainQueryClient.setQueryData(stored.queryKey, changed)
		return changed
	} catch (error) {
		const userMessage = translateStored('errors.canvasListSaveFailed')
		// The error ends here. Callers get no rejection and have to check for `undefined`, as
		// `CanvasList` does after `createCanvas`.
		reportUiError(error, { context: 'canvas.manifest', userMessage })
		return undefined
	}
}

/**
 * Made once, outside the hook, so the functions stay the same from render to render.
 */
const actions = {
	setActive: (projectId: string, canvasId?: string) => adopt(canvas.setActive.invoke({ projectId, canvasId })),
	createProject: (name: string) => adopt(canvas.project.create.invoke({ name })),
	renameProject: (id: string, name: string) => adopt(canvas.project.rename.invoke({ id, name })),
	deleteProject: (id: string) => adopt(canvas.project.delete.invoke({ id })),
	reorderProjects: (ids: string[]) => adopt(canvas.project.reorder.invoke({ ids })),
	createCanvas: (projectId: string, name?: string) => adopt(canvas.canvas.create.invoke({ projectId, name })),
	renameCanvas: (projectId: string, canvasId: string, name: string) =>
		adopt(canvas.canvas.rename.invoke({ projectId, canvasId, name })),
	deleteCanvas: (projectId: string, canvasId: string) => adopt(canvas.canvas.delete.invoke({ projectId, canvasId })),
	reorderCanvases: (projectId: string, ids: string[]) => adopt(canvas.canvas.reorder.invoke({ projectId, ids })),
}

/** The projects with their canvases, and which are open. Follows what other windows change. */
export function useCanvasManifest() {
	const { data: manifest, isFetched } = useAnswer(stored)
	return {
		manifest,
		loaded: isFetched,
		activeProjectId: manifest?.activeProjectId,
		activeCanvasId: manifest?.activeCanvasId,
		...actions,
	}
}

export type CanvasManifestState = ReturnType<typeof useCanvasManifest>
/**
 * Leaves out `manifest` only: `loaded` and the two active ids are still in it, which is how
 * `CanvasList` gets its `activeCanvasId`.
 */
export type ManifestActions = Omit<CanvasManifestState, 'manifest'>
