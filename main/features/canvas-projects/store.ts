import type { Board } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { readJsonValue, replaceJsonFile } from '../../core/jsonFile'
import { canvasBoardFile, canvasProjectsFile } from '../../core/paths'
import { canvasesOnDisk, deleteBoardFile, setActiveCanvasSource, writeBoardFile } from '../canvas/store'
import {
	type CanvasManifest,
	DEFAULT_CANVAS_ID,
	defaultManifest,
	type ManifestProject,
	newCanvas,
	newProject,
	normalizeManifest,
	reordered,
} from './manifest'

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

async function loadManifest(): Promise<void> {
	const stored = (await readJsonValue(canvasProjectsFile)) as CanvasManifest | null
	if (Array.isArray(stored?.projects) && stored.projects.length > 0) {
		manifest = normalizeManifest(stored)
	} else {
		manifest = await rebuildManifest()
		await writeManifest()
	}
	setActiveCanvasSource(() => manifest.activeCanvasId)
}

/** Boards without a manifest mean that it was lost: they are all listed again, though their names are gone. */
async function rebuildManifest(): Promise<CanvasManifest> {
	const manifest = defaultManifest()
	const found = await canvasesOnDisk()
	if (found.length === 0) {
		await adoptSingleBoard()
		return manifest
	}
	const canvases = found.map(({ id, changedAt }) => ({ id, name: '', createdAt: changedAt }))
	const projects = manifest.projects.map((project) => ({ ...project, canvases }))
	return normalizeManifest({ ...manifest, projects, activeCanvasId: '' })
}

/** Early versions kept one board. It becomes the default canvas. */
async function adoptSingleBoard(): Promise<void> {
	const board = (await readJsonValue(canvasBoardFile)) as Board | null
	if (Array.isArray(board?.nodes)) await writeBoardFile(board, DEFAULT_CANVAS_ID)
}

/** Writes the manifest as it is when its turn comes, so that a slow write never brings back an older one. */
const writeManifest = (after?: Promise<unknown>): Promise<void> =>
	queueFileTask(canvasProjectsFile, async () => {
		await after
		await replaceJsonFile(canvasProjectsFile, manifest)
	})

interface Change extends Partial<CanvasManifest> {
	/** Canvases whose boards go with this change. */
	removedCanvasIds?: string[]
}

/** Applies one change to what the previous one left; `null` means that there is nothing to do, not even a write. */
async function updateManifest(change: (manifest: CanvasManifest) => Change | null): Promise<CanvasManifest> {
	await getCanvasManifest()
	const changes = change(manifest) // not the awaited one: another change may have come between
	if (!changes) return manifest
	const { removedCanvasIds = [], ...fields } = changes
	const changed = normalizeManifest({ ...manifest, ...fields, updatedAt: Date.now() })
	manifest = changed
	await writeManifest(Promise.all(removedCanvasIds.map(deleteBoardFile)))
	return changed
}

const updateProject = (projectId: string, change: (project: ManifestProject) => Partial<ManifestProject>) =>
	updateManifest(({ projects }) => ({
		projects: projects.map((project) => (project.id === projectId ? { ...project, ...change(project) } : project)),
	}))

const without = <Entry extends { id: string }>(entries: Entry[], id: string): Entry[] =>
	entries.filter((entry) => entry.id !== id)

/** An unknown project changes nothing; a canvas of another project means the first one of this project. */
export const setActiveCanvas = (projectId: string, canvasId = '') =>
	updateManifest(({ projects }) =>
		projects.some((project) => project.id === projectId)
			? { activeProjectId: projectId, activeCanvasId: canvasId }
			: {},
	)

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
	updateManifest(({ projects }) => {
		if (projects.length === 1) return null
		const removed = projects.find((project) => project.id === id)
		return { projects: without(projects, id), removedCanvasIds: removed?.canvases.map((canvas) => canvas.id) }
	})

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
		return { projects: projects.map((one) => (one === project ? shrunk : one)), removedCanvasIds: [canvasId] }
	})
