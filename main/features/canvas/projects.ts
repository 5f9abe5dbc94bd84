import { type Board, Failure, reason } from '#shared'
import { noteDamaged } from '../../core/damagedFiles'
import { queueFileTask } from '../../core/fileQueue'
import { keepCopy, readJsonValue, replaceJsonFile, toJsonText } from '../../core/jsonFile'
import { dropKeptWrite, replaceFileInTheEnd } from '../../core/keptWrites'
import { canvasBoardFile, canvasProjectsFile } from '../../core/paths'
import { findLostProjects } from './findLostProjects'
import {
	type CanvasManifest,
	DEFAULT_CANVAS_ID,
	defaultManifest,
	type ManifestCanvas,
	type ManifestProject,
	newCanvas,
	newProject,
	normalizeManifest,
	reordered,
} from './manifest'
import { canvasesOnDisk, deleteBoardFile, setActiveCanvasSource, writeBoardFile } from './store'

let manifest: CanvasManifest
let loading: Promise<void> | undefined

export async function getCanvasManifest(): Promise<CanvasManifest> {
	loading ??= loadManifest().catch((error) => {
		loading = undefined
		throw error
	})
	await loading
	return manifest
}

export async function getActiveCanvasRef(): Promise<{ projectId: string; canvasId: string }> {
	const { activeProjectId, activeCanvasId } = await getCanvasManifest()
	return { projectId: activeProjectId, canvasId: activeCanvasId }
}

/**
 * The id of the named project, or of the open one if the name is missing or unknown. Throws if the named project was
 * deleted since the start of the app. Old plugins pass unknown names, because the name once made no difference.
 */
export async function findProjectId(named?: string): Promise<string> {
	const { activeProjectId, projects } = await getCanvasManifest()
	if (named === undefined || projects.some(({ id }) => id === named)) return named ?? activeProjectId
	// Work that began in a deleted project must not end in another one.
	if (removedProjects.has(named)) throw new Failure(reason('projectGone'))
	return activeProjectId
}

export async function findProjectOfCanvas(canvasId?: string): Promise<string> {
	const { activeProjectId, projects } = await getCanvasManifest()
	return projects.find(({ canvases }) => canvases.some(({ id }) => id === canvasId))?.id ?? activeProjectId
}

async function loadManifest(): Promise<void> {
	const stored = (await readJsonValue(canvasProjectsFile)) as CanvasManifest | null
	if (Array.isArray(stored?.projects) && stored.projects.length > 0) {
		manifest = normalizeManifest(stored)
	} else {
		// The file is copied first, because a newer version may store its projects elsewhere in it.
		const keptAs = stored && (await keepCopy(canvasProjectsFile))
		if (keptAs) noteDamaged(keptAs)
		manifest = await rebuildManifest()
		await queueFileTask(canvasProjectsFile, () => writeNowOrLater(manifest))
	}
	setActiveCanvasSource(() => manifest.activeCanvasId)
}

/** Lists the boards on disk again after the manifest was lost. The names of projects and canvases can't be restored. */
async function rebuildManifest(): Promise<CanvasManifest> {
	const manifest = defaultManifest()
	const found = await canvasesOnDisk()
	if (found.length === 0) {
		await adoptSingleBoard()
		return manifest
	}
	const canvases = found.map(({ id, changedAt }) => ({ id, name: '', createdAt: changedAt }))
	// If this fails, all canvases go into one project, because the app can't be used without a manifest.
	const projectOf = await findLostProjects().catch(() => new Map<string, string>())
	const { activeProjectId } = manifest
	const isIn = (project: string) => (canvas: ManifestCanvas) =>
		(projectOf.get(canvas.id) ?? activeProjectId) === project
	const projects = [...new Set([activeProjectId, ...projectOf.values()])]
		.map((id) => ({ id, name: '', createdAt: 0, canvases: canvases.filter(isIn(id)) }))
		.filter(({ canvases }) => canvases.length > 0)
	return normalizeManifest({ ...manifest, projects, activeCanvasId: '' })
}

/** Early versions kept one board. It becomes the default canvas. */
async function adoptSingleBoard(): Promise<void> {
	const board = (await readJsonValue(canvasBoardFile)) as Board | null
	if (Array.isArray(board?.nodes)) await writeBoardFile(board, DEFAULT_CANVAS_ID)
}

const canvasIdsOf = ({ projects }: CanvasManifest): string[] =>
	projects.flatMap(({ canvases }) => canvases.map(({ id }) => id))

async function writeNow(changed: CanvasManifest): Promise<void> {
	await replaceJsonFile(canvasProjectsFile, changed)
	dropKeptWrite(canvasProjectsFile)
}

/**
 * Writes the manifest now, or later if that fails. For changes that must count even if the disk is full, such as which
 * canvas is open.
 */
const writeNowOrLater = (changed: CanvasManifest): Promise<void> =>
	replaceFileInTheEnd(canvasProjectsFile, toJsonText(changed)).catch(() => {})

/**
 * Applies one change after another, and deletes the boards of removed canvases. If `write` rejects, the manifest stays
 * as it was. `change` returns `null` if there is nothing to do.
 */
async function updateManifest(
	change: (manifest: CanvasManifest) => Partial<CanvasManifest> | null,
	write = writeNow,
): Promise<CanvasManifest> {
	await getCanvasManifest()
	return await queueFileTask(canvasProjectsFile, async () => {
		const changes = change(manifest)
		if (!changes) return manifest
		const changed = normalizeManifest({ ...manifest, ...changes, updatedAt: Date.now() })
		const left = new Set(canvasIdsOf(changed))
		const removed = canvasIdsOf(manifest).filter((id) => !left.has(id))
		const projects = manifest.projects.filter(({ id }) => !changed.projects.some((project) => project.id === id))
		if (removed.length > 0) await noteRemoval({ canvasIds: removed, projectIds: projects.map(({ id }) => id) })
		await write(changed)
		for (const { id } of projects) removedProjects.add(id)
		manifest = changed
		await Promise.all(removed.map(deleteBoardFile))
		for (const canvasId of removed) tell(canvasListeners, canvasId)
		for (const { id } of projects) tell(projectListeners, id)
		return changed
	})
}

/** The canvases and projects that a deletion affects. */
export interface Places {
	canvasIds: string[]
	projectIds: string[]
}

/**
 * Called before canvases or projects are deleted. Notes the jobs whose results haven't arrived there yet, so that
 * `clearJobs` keeps their records for a while. `projects/jobsUnderWay.ts` sets this function.
 */
let noteRemoval = async (_places: Places): Promise<void> => {}
export const setRemovalNote = (note: typeof noteRemoval): void => {
	noteRemoval = note
}

/** Calls `noteRemoval` for a canvas that stays but loses all its nodes. */
export const noteClearing = async (canvasId?: string): Promise<void> =>
	noteRemoval({ canvasIds: [canvasId ?? (await getActiveCanvasRef()).canvasId], projectIds: [] })

type RemovalListener = (id: string) => Promise<unknown>

/** The projects that were deleted since the start of the app. Pages may still be working for them. */
const removedProjects = new Set<string>()
const canvasListeners = new Set<RemovalListener>()
const projectListeners = new Set<RemovalListener>()

/** Registers a listener that deletes what else belongs to a deleted canvas. */
export const onCanvasRemoved = (listener: RemovalListener): void => void canvasListeners.add(listener)
/** Registers a listener that deletes what else belongs to a deleted project. */
export const onProjectRemoved = (listener: RemovalListener): void => void projectListeners.add(listener)

function tell(listeners: ReadonlySet<RemovalListener>, id: string): void {
	for (const listener of listeners) {
		listener(id).catch((error) => console.error(`[canvas] something of ${id} is left:`, error))
	}
}

const updateProject = (projectId: string, change: (project: ManifestProject) => Partial<ManifestProject>) =>
	updateManifest(({ projects }) => ({
		projects: projects.map((project) => (project.id === projectId ? { ...project, ...change(project) } : project)),
	}))

const without = <Entry extends { id: string }>(entries: Entry[], id: string): Entry[] =>
	entries.filter((entry) => entry.id !== id)

/**
 * Opens a canvas. If the project is unknown, the open canvas stays open. If the project doesn't have the named canvas,
 * its first one is opened.
 */
export const setActiveCanvas = (projectId: string, canvasId = '') =>
	updateManifest(({ projects }) => {
		const isKnown = projects.some((project) => project.id === projectId)
		return isKnown ? { activeProjectId: projectId, activeCanvasId: canvasId } : {}
	}, writeNowOrLater)

export const createProject = (name?: string) =>
	updateManifest(({ projects }) => {
		const project = newProject(name)
		return { projects: [...projects, project], activeProjectId: project.id }
	})

export const renameProject = (id: string, name: string) =>
	updateProject(id, (project) => ({ name: name || project.name }))

export const reorderProjects = (ids: string[]) =>
	updateManifest(({ projects }) => ({ projects: reordered(projects, ids) }))

/** The last project stays. */
export const deleteProject = (id: string) =>
	updateManifest(({ projects }) => (projects.length === 1 ? null : { projects: without(projects, id) }))

export const createCanvas = (projectId: string, name?: string) =>
	updateManifest(({ projects }) => {
		const project = projects.find((one) => one.id === projectId)
		if (!project) return {}
		const canvas = newCanvas(name)
		const grown = { ...project, canvases: [...project.canvases, canvas] }
		return {
			projects: projects.map((one) => (one === project ? grown : one)),
			activeProjectId: projectId,
			activeCanvasId: canvas.id,
		}
	})

export const renameCanvas = (projectId: string, canvasId: string, name: string) =>
	updateProject(projectId, ({ canvases }) => ({
		canvases: canvases.map((canvas) => (canvas.id === canvasId ? { ...canvas, name: name || canvas.name } : canvas)),
	}))

export const reorderCanvases = (projectId: string, ids: string[]) =>
	updateProject(projectId, ({ canvases }) => ({ canvases: reordered(canvases, ids) }))

/** A project's last canvas stays. */
export const deleteCanvas = (projectId: string, canvasId: string) =>
	updateManifest(({ projects }) => {
		const project = projects.find((one) => one.id === projectId)
		if (!project || project.canvases.length === 1) return null
		if (!project.canvases.some((canvas) => canvas.id === canvasId)) return null
		const shrunk = { ...project, canvases: without(project.canvases, canvasId) }
		return { projects: projects.map((one) => (one === project ? shrunk : one)) }
	})
