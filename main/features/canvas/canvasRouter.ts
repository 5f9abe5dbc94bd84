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
	findCanvasOf,
	findIdsElsewhere,
	findPlannedCanvasOf,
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

/** A change of projects or canvases: every window hears of it once it is written. */
const manifestProcedure = <Schema extends z.ZodType>(
	schema: Schema,
	change: (input: z.output<Schema>) => Promise<CanvasManifest>,
) => validatedProcedure(schema, (input) => notifyCanvasManifestChanged(change(input)))

const tellWindows =
	({ clear = false, savedBy }: { clear?: boolean; savedBy?: string }) =>
	(canvasId: string | null) =>
		broadcast('canvas:changed', { canvasId, clear, savedBy })

export const canvasRouter = {
	/** `openedAs` names what the page gets, so that its first save can already be one of changes. */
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
		// `savedBy` goes out with the notice, so that a page knows its own saves again. A page that says what its board is
		// based on never undoes what another one saved: it hears `success: false`, takes that in and saves again.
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
	 * Sends only what has changed since the save that it `follows`. When that wasn't the last one it hears `success: false`,
	 * takes in what is there and saves the whole board.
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

	/** What the page will save in a moment: it is written if the page ends before. */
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

	/** For who brings a board along: two canvases would share what is kept for a node, such as its unsent prompt. */
	findIdsElsewhere: validatedProcedure(z.object({ nodeIds: z.array(text) }), ({ nodeIds }) =>
		findIdsElsewhere(nodeIds),
	),

	/** Shows a node to people, and others of its canvas, whichever that is and whatever windows lie before it; of a storyboard, one shot. */
	focusNode: validatedProcedure(
		z.object({ nodeId: text.min(1), others: z.array(text).optional(), shot: Shot.optional() }),
		async ({ nodeId, others, shot }) => {
			const { projects, activeCanvasId } = await getCanvasManifest()
			const canvasId = (await findCanvasOf(nodeId)) ?? findPlannedCanvasOf(nodeId)
			const project = projects.find(({ canvases }) => canvases.some(({ id }) => id === canvasId))
			if (project && canvasId !== activeCanvasId)
				await notifyCanvasManifestChanged(setActiveCanvas(project.id, canvasId))
			broadcast('canvas:focus-node', { nodeId, others, shot })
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
