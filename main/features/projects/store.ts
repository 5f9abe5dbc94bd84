import { DEFAULT_PROJECT_ID, type ScriptRecord, type StoryboardProject } from '#shared'
import { CachedJson } from '../../core/cachedJson'
import { projectsFile } from '../../core/paths'
import { scriptsStore } from '../scripts/store'
import { openScript } from './openScript'
import { numbersInUse } from './shotNumbers'

const emptyMaps = () => ({
	shots: {},
	earlierEdits: {},
	characterColors: {},
	scenePromptTags: {},
	storyboardFrames: {},
	storyboardVariants: {},
	projectAssets: {},
	sceneFieldRoutes: {},
})

/** What the file lacks is filled in; what this version doesn't know stays. */
async function toProject(stored: unknown): Promise<StoryboardProject> {
	const found: Partial<StoryboardProject> = typeof stored === 'object' && stored !== null ? stored : {}
	const maps = Object.entries(emptyMaps()).map(([name, empty]) => [name, found[name as keyof typeof found] ?? empty])
	const project: StoryboardProject = {
		updatedAt: Date.now(),
		scriptDoc: [],
		parserSchema: null,
		ratio: null,
		shotNumbers: {},
		...found,
		...(Object.fromEntries(maps) as ReturnType<typeof emptyMaps>),
		id: DEFAULT_PROJECT_ID,
	}
	if (found.shotNumbers) return project
	// Files of earlier releases don't tell these.
	const scripts = await scriptsStore.list()
	return { ...project, scriptId: scripts[0]?.id, shotNumbers: numbersInUse(project, scripts) }
}

/** The one storyboard project; its edits are always those of the newest script. */
export class ProjectsStore {
	readonly #file = new CachedJson<StoryboardProject>(projectsFile, toProject)

	async getActive(): Promise<StoryboardProject> {
		const scripts = await scriptsStore.list()
		const project = await this.#file.read()
		if (!scripts[0] || scripts[0].id === project.scriptId) return project
		// Whoever only reads doesn't mind a full disk.
		return await this.#file.change((project) => openScript(project, scripts)).catch(() => this.#file.read())
	}

	async get(id: string): Promise<StoryboardProject | null> {
		return id === DEFAULT_PROJECT_ID ? await this.getActive() : null
	}

	/** One step: no other change comes between what `change` is given and what it answers. */
	async update(
		change: (project: StoryboardProject, scripts: ScriptRecord[]) => Partial<StoryboardProject>,
	): Promise<StoryboardProject> {
		const scripts = await scriptsStore.list()
		return await this.#file.change((stored) => {
			const project = openScript(stored, scripts)
			return { ...project, ...change(project, scripts), id: DEFAULT_PROJECT_ID, updatedAt: Date.now() }
		})
	}
}

export const projectsStore = new ProjectsStore()
