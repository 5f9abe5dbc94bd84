import { useCallback, useEffect, useMemo, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { reportUiError } from '../../frame/reportUiError'

const { canvas } = ipcClient

export type CanvasManifest = Awaited<ReturnType<typeof canvas.manifest.get.invoke>>
export type ManifestProject = CanvasManifest['projects'][number]
export type ManifestCanvas = ManifestProject['canvases'][number]

/** The projects with their canvases, and which are open. Follows what other windows change. */
export function useCanvasManifest() {
	const [manifest, setManifest] = useState<CanvasManifest>()
	const [loaded, setLoaded] = useState(false)

	const read = useCallback(async () => {
		try {
			const stored = await canvas.manifest.get.invoke()
			if (Array.isArray(stored?.projects)) setManifest(stored)
		} catch {
			// The next change of the manifest reads it again.
		}
		setLoaded(true)
	}, [])
	useEffect(() => {
		void read()
		return onPush('canvas:activeChanged', read)
	}, [read])

	const actions = useMemo(() => {
		/** Answers nothing when the change could not be written: then all is as before, and the person knows. */
		const adopt = async (change: Promise<CanvasManifest>) => {
			try {
				const changed = await change
				if (changed) setManifest(changed)
				return changed
			} catch (error) {
				const userMessage = translateStored('errors.canvasListSaveFailed')
				reportUiError(error, { context: 'canvas.manifest', userMessage })
				return undefined
			}
		}
		return {
			setActive: (projectId: string, canvasId?: string) => adopt(canvas.setActive.invoke({ projectId, canvasId })),
			createProject: (name: string) => adopt(canvas.project.create.invoke({ name })),
			renameProject: (id: string, name: string) => adopt(canvas.project.rename.invoke({ id, name })),
			deleteProject: (id: string) => adopt(canvas.project.delete.invoke({ id })),
			reorderProjects: (ids: string[]) => adopt(canvas.project.reorder.invoke({ ids })),
			createCanvas: (projectId: string, name?: string) => adopt(canvas.canvas.create.invoke({ projectId, name })),
			renameCanvas: (projectId: string, canvasId: string, name: string) =>
				adopt(canvas.canvas.rename.invoke({ projectId, canvasId, name })),
			deleteCanvas: (projectId: string, canvasId: string) =>
				adopt(canvas.canvas.delete.invoke({ projectId, canvasId })),
			reorderCanvases: (projectId: string, ids: string[]) => adopt(canvas.canvas.reorder.invoke({ projectId, ids })),
		}
	}, [])

	return {
		manifest,
		loaded,
		activeProjectId: manifest?.activeProjectId,
		activeCanvasId: manifest?.activeCanvasId,
		...actions,
	}
}

export type CanvasManifestState = ReturnType<typeof useCanvasManifest>
export type ManifestActions = Omit<CanvasManifestState, 'manifest'>
