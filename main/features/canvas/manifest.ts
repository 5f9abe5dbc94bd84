import { newUuid } from '#shared'

export interface CanvasManifest {
	activeProjectId: string
	/** Always a canvas of the active project. */
	activeCanvasId: string
	projects: ManifestProject[]
	/** Milliseconds since the epoch; 0 until the first change. */
	updatedAt: number
}

export interface ManifestProject {
	id: string
	/** Empty if the user has given no name. */
	name: string
	canvases: ManifestCanvas[]
	createdAt: number
}

export interface ManifestCanvas {
	/** Names the board file. */
	id: string
	name: string
	createdAt: number
}

export const DEFAULT_CANVAS_ID = 'default-canvas'

export const newCanvas = (name = ''): ManifestCanvas => ({ id: newUuid(), name, createdAt: Date.now() })

export const newProject = (name = ''): ManifestProject => ({
	id: newUuid(),
	name,
	canvases: [newCanvas()],
	createdAt: Date.now(),
})

export const defaultManifest = (): CanvasManifest => ({
	activeProjectId: 'default-project',
	activeCanvasId: DEFAULT_CANVAS_ID,
	projects: [
		{
			id: 'default-project',
			name: '',
			createdAt: 0,
			canvases: [{ id: DEFAULT_CANVAS_ID, name: '', createdAt: 0 }],
		},
	],
	updatedAt: 0,
})

/** Repairs a manifest that was read or changed: no empty project, and active ids that name something. */
export function normalizeManifest(manifest: CanvasManifest): CanvasManifest {
	const projects = manifest.projects
		.filter((project) => project?.id && Array.isArray(project.canvases))
		.map((project) => {
			const canvases = project.canvases.filter((canvas) => canvas?.id)
			return { ...project, canvases: canvases.length > 0 ? canvases : [newCanvas()] }
		})
	if (projects.length === 0) projects.push(newProject())
	const project = named(projects, manifest.activeProjectId)
	return {
		activeProjectId: project.id,
		activeCanvasId: named(project.canvases, manifest.activeCanvasId).id,
		projects,
		updatedAt: manifest.updatedAt,
	}
}

/** The entry with the id, else the first one. */
const named = <Entry extends { id: string }>(entries: Entry[], id: string): Entry =>
	entries.find((entry) => entry.id === id) ?? entries[0]!

/** The named entries first, in the order of the ids; the others follow as they stood. */
export function reordered<Entry extends { id: string }>(entries: Entry[], ids: string[]): Entry[] {
	const place = (entry: Entry) => {
		const index = ids.indexOf(entry.id)
		return index < 0 ? ids.length : index
	}
	return entries.toSorted((a, b) => place(a) - place(b))
}
