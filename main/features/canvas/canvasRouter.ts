import * as z from 'zod'
import { checkCanvasOps } from '#shared'
import { wrapped } from '../../core/errors'
import { isSafeIdSegment } from '../../core/paths'
import { focusOrCreateMainWindow } from '../../core/windowManager'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { broadcast, notifyCanvasManifestChanged } from '../../ipc/push'
import { boardFields } from './boardSchema'
import { draftsRouter } from './drafts'
import type { CanvasManifest } from './manifest'
import {
	createCanvas,
	createProject,
	deleteCanvas,
	deleteProject,
	getCanvasManifest,
	renameCanvas,
	renameProject,
	reorderCanvases,
	reorderProjects,
	setActiveCanvas,
} from './projects'
import { boardIdSets, findCanvasOf, findPlannedCanvasOf, loadBoardFile, StaleBoardError, writeBoardFile } from './store'
import { withCurrentModels } from './withCurrentModels'

const canvasId = z.string().refine(isSafeIdSegment, 'Invalid canvas id')
const text = z.string()

/** A change of projects or canvases: every window hears of it once it is written. */
const manifestProcedure = <Schema extends z.ZodType>(
	schema: Schema,
	change: (input: z.output<Schema>) => Promise<CanvasManifest>,
) => validatedProcedure(schema, (input) => notifyCanvasManifestChanged(change(input)))

export const canvasRouter = {
	load: validatedProcedure(z.object({ canvasId: canvasId.optional() }), async (input) =>
		withCurrentModels(await loadBoardFile(input.canvasId)),
	),

	save: validatedProcedure(
		// `savedBy` goes out with the notice, so that a page knows its own saves again. A page that says what its board is
		// based on never undoes what another one saved: it hears `success: false`, takes that in and saves again.
		z.object({
			canvasId: canvasId.optional(),
			clear: z.boolean().optional(),
			savedBy: text.optional(),
			basedOn: z.number().optional().catch(undefined),
			...boardFields,
		}),
		({ canvasId, clear = false, savedBy, basedOn, ...board }) =>
			wrapped(async () => {
				const onWritten = (canvasId: string | null) => broadcast('canvas:changed', { canvasId, clear, savedBy })
				try {
					await writeBoardFile(board, canvasId, { savedBy, basedOn, onWritten })
					return { success: true }
				} catch (error) {
					if (error instanceof StaleBoardError) return { success: false }
					throw error
				}
			}),
	),

	planOps: validatedProcedure(z.object({ ops: z.array(z.unknown()) }), async ({ ops }) =>
		checkCanvasOps(ops, boardIdSets(await loadBoardFile())),
	),

	/** Shows a node to people, and others of its canvas, whichever that is and whatever windows lie before it. */
	focusNode: validatedProcedure(
		z.object({ nodeId: text.min(1), others: z.array(text).optional() }),
		async ({ nodeId, others }) => {
			const { projects, activeCanvasId } = await getCanvasManifest()
			const canvasId = (await findCanvasOf(nodeId)) ?? findPlannedCanvasOf(nodeId)
			const project = projects.find(({ canvases }) => canvases.some(({ id }) => id === canvasId))
			if (project && canvasId !== activeCanvasId)
				await notifyCanvasManifestChanged(setActiveCanvas(project.id, canvasId))
			broadcast('canvas:focus-node', { nodeId, others })
			// Who hears that there is none looks at their own window.
			if (project) focusOrCreateMainWindow()
			return { success: true, found: project !== undefined }
		},
	),

	setActive: manifestProcedure(z.object({ projectId: text, canvasId: text.optional() }), (input) =>
		setActiveCanvas(input.projectId, input.canvasId),
	),

	drafts: draftsRouter,

	manifest: {
		get: invokeProcedure(getCanvasManifest),
	},

	project: {
		create: manifestProcedure(z.object({ name: text.optional() }), ({ name }) => createProject(name)),
		rename: manifestProcedure(z.object({ id: text, name: text }), ({ id, name }) => renameProject(id, name)),
		delete: manifestProcedure(z.object({ id: text }), ({ id }) => deleteProject(id)),
		reorder: manifestProcedure(z.object({ ids: z.array(text) }), ({ ids }) => reorderProjects(ids)),
	},

	canvas: {
		create: manifestProcedure(z.object({ projectId: text, name: text.optional() }), ({ projectId, name }) =>
			createCanvas(projectId, name),
		),
		rename: manifestProcedure(z.object({ projectId: text, canvasId: text, name: text }), (input) =>
			renameCanvas(input.projectId, input.canvasId, input.name),
		),
		delete: manifestProcedure(z.object({ projectId: text, canvasId }), (input) =>
			deleteCanvas(input.projectId, input.canvasId),
		),
		reorder: manifestProcedure(z.object({ projectId: text, ids: z.array(text) }), ({ projectId, ids }) =>
			reorderCanvases(projectId, ids),
		),
	},
}
