import * as z from 'zod'
import { checkCanvasOps } from '#shared'
import { wrapped } from '../../core/errors'
import { isSafeIdSegment } from '../../core/paths'
import { focusOrCreateMainWindow } from '../../core/windowManager'
import { invokeProcedure, validatedProcedure, validatedSend } from '../../ipc/procedures'
import { broadcast, notifyCanvasManifestChanged } from '../../ipc/push'
import { boardChangeFields, boardFields } from './boardSchema'
import { draftsRouter } from './drafts'
import type { CanvasManifest } from './manifest'
import {
	createCanvas,
	createProject,
	deleteCanvas,
	deleteProject,
	getCanvasManifest,
	noteClearing,
	renameCanvas,
	renameProject,
	reorderCanvases,
	reorderProjects,
	setActiveCanvas,
} from './projects'
import {
	boardIdSets,
	findIdsElsewhere,
	findPlace,
	holdOpened,
	loadBoardFile,
	openBoardFile,
	StaleBoardError,
	writeBoardChanges,
	writeBoardFile,
} from './store'
import { dropUnsaved, holdUnsaved } from './unsavedChanges'
import { withCurrentModels } from './withCurrentModels'

const canvasId = z.string().refine(isSafeIdSegment, 'Invalid canvas id')
const text = z.string()
const Shot = z.object({ shotId: text, imgIdx: z.int().optional() })

/** A procedure that changes projects or canvases. All windows are told after the change. */
const manifestProcedure = <Schema extends z.ZodType>(
	schema: Schema,
	change: (input: z.output<Schema>) => Promise<CanvasManifest>,
) => validatedProcedure(schema, (input) => notifyCanvasManifestChanged(change(input)))

const tellWindows =
	({ clear = false, savedBy }: { clear?: boolean; savedBy?: string }) =>
	(canvasId: string | null) =>
		broadcast('canvas:changed', { canvasId, clear, savedBy })

export const canvasRouter = {
	/** `openedAs` is a name for the returned board, so that even the page's first save can send only its changes. */
	load: validatedProcedure(
		z.object({ canvasId: canvasId.optional(), openedAs: text.optional() }),
		async ({ canvasId, openedAs }) => {
			const stored = await openBoardFile(canvasId)
			if (!stored?.nodes) return stored
			const board = await withCurrentModels(stored)
			if (canvasId && openedAs) holdOpened(canvasId, board, openedAs)
			return board
		},
	),

	save: validatedProcedure(
		// `savedBy` goes to all windows with the notice, so that a page recognises its own saves. `basedOn` keeps a page
		// from overwriting what another one has saved. The page then gets `success: false`, takes in the newer board and
		// saves again.
		z.object({
			canvasId: canvasId.optional(),
			clear: z.boolean().optional(),
			savedBy: text.optional(),
			basedOn: z.number().optional().catch(undefined),
			savedAs: text.optional(),
			...boardFields,
		}),
		({ canvasId, clear, savedBy, basedOn, savedAs, ...board }) =>
			wrapped(async () => {
				dropUnsaved(savedBy)
				if (clear) await noteClearing(canvasId)
				try {
					await writeBoardFile(board, canvasId, {
						savedBy,
						basedOn,
						savedAs,
						onWritten: tellWindows({ clear, savedBy }),
					})
					return { success: true }
				} catch (error) {
					if (error instanceof StaleBoardError) return { success: false }
					throw error
				}
			}),
	),

	/**
	 * Takes only what has changed since the save that `follows` names. If another save came in between, the page gets
	 * `success: false`, takes in the newer board and saves its own whole. With `isLast` the changes are applied anyway.
	 */
	saveChanges: validatedProcedure(
		z.object({
			canvasId,
			clear: z.boolean().optional(),
			savedBy: text,
			savedAs: text,
			follows: text.optional(),
			isLast: z.boolean().optional(),
			...boardChangeFields,
		}),
		({ canvasId, clear, savedBy, savedAs, follows, isLast, ...changes }) =>
			wrapped(async () => {
				dropUnsaved(savedBy)
				if (clear) await noteClearing(canvasId)
				const origin = { savedBy, savedAs, follows, isLast, onWritten: tellWindows({ clear, savedBy }) }
				return { success: await writeBoardChanges(changes, canvasId, origin) }
			}),
	),

	/** Keeps changes that the page will save in a moment. They are written if the page ends before that. */
	holdChanges: validatedSend(
		z.object({ canvasId, savedBy: text, ...boardChangeFields }),
		({ canvasId, savedBy, ...changes }, { gone }) =>
			holdUnsaved(savedBy, gone, () =>
				writeBoardChanges(changes, canvasId, { isLast: true, onWritten: tellWindows({ savedBy }) }),
			),
	),

	planOps: validatedProcedure(z.object({ ops: z.array(z.unknown()) }), async ({ ops }) =>
		checkCanvasOps(ops, boardIdSets(await loadBoardFile())),
	),

	/**
	 * Tells which node ids of an imported board exist on other canvases. Two nodes with the same id would share what is
	 * stored by node, such as an unsent prompt.
	 */
	findIdsElsewhere: validatedProcedure(z.object({ nodeIds: z.array(text) }), ({ nodeIds }) =>
		findIdsElsewhere(nodeIds),
	),

	/**
	 * Opens the canvas of a node, brings the main window to the front and shows the node there. `others` are shown with
	 * it, and `shot` is opened in a storyboard.
	 */
	focusNode: validatedProcedure(
		z.object({ nodeId: text.min(1), others: z.array(text).optional(), shot: Shot.optional() }),
		async ({ nodeId, others, shot }) => {
			const { projects, activeCanvasId } = await getCanvasManifest()
			const canvasId = (await findPlace(nodeId))?.canvasId
			const project = projects.find(({ canvases }) => canvases.some(({ id }) => id === canvasId))
			if (project && canvasId !== activeCanvasId)
				await notifyCanvasManifestChanged(setActiveCanvas(project.id, canvasId))
			broadcast('canvas:focus-node', { nodeId, others, shot })
			// If no canvas has the node, the caller's window stays in front, so that it can say so.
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
