import { rm } from 'node:fs/promises'
import { DEFAULT_PROJECT_ID, type ScriptRecord, type StoryboardProject } from '#shared'
import { CachedJson } from '../../core/cachedJson'
import { singleScriptsFile, singleStoryboardFile, storyboardFileOf } from '../../core/paths'
import { findProjectId, onProjectRemoved } from '../canvas/projects'
import { type ScriptsStore, scriptsIn } from '../scripts/store'
import { takeOverStoryboard } from '../scripts/takeOverStoryboard'
import { openScript } from './openScript'
import { numbersInUse } from './shotNumbers'

const emptyMaps = () => ({
	shots: {},
	earlierEdits: {},
	characterColors: {},
	scenePromptTags: {},
	storyboardFrames: {},
	storyboardVariants: {},
	storyboardBriefs: {},
	projectAssets: {},
	sceneFieldRoutes: {},
})

/** Fills in the fields that the stored file lacks. Fields that this version doesn't know stay. */
async function toProject(stored: unknown, scriptsStore: ScriptsStore): Promise<StoryboardProject> {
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
	// Files of the first releases lack `shotNumbers`, and may lack `scriptId`.
	const scripts = await scriptsStore.list()
	return { ...project, scriptId: project.scriptId ?? scripts[0]?.id, shotNumbers: numbersInUse(project, scripts) }
}

/** The storyboard of one project, always with the user's edits of the newest script. */
export class Storyboard {
	readonly scripts: ScriptsStore
	readonly #file: CachedJson<StoryboardProject>

	constructor(readonly projectId: string) {
		this.scripts = scriptsIn(projectId)
		this.#file = new CachedJson(storyboardFileOf(projectId), (stored) => toProject(stored, this.scripts))
	}

	async read(): Promise<StoryboardProject> {
		const scripts = await this.scripts.list()
		const project = await this.#file.read()
		if (!scripts[0] || scripts[0].id === project.scriptId) return project
		// If the disk is full, the change still counts in memory, and reading goes on.
		return await this.#file.change((project) => openScript(project, scripts)).catch(() => this.#file.read())
	}

	/** Changes the storyboard in one step: no other change can come between what `change` gets and what it returns. */
	async update(
		change: (project: StoryboardProject, scripts: ScriptRecord[]) => Partial<StoryboardProject>,
	): Promise<StoryboardProject> {
		const scripts = await this.scripts.list()
		return await this.#file.change((stored) => {
			const project = openScript(stored, scripts)
			return { ...project, ...change(project, scripts), id: DEFAULT_PROJECT_ID, updatedAt: Date.now() }
		})
	}

	async remove(): Promise<void> {
		await Promise.all([this.#file.remove(), this.scripts.remove()])
	}
}

const storyboards = new Map<string, Storyboard>()

function storyboardIn(projectId: string): Storyboard {
	const storyboard = storyboards.get(projectId) ?? new Storyboard(projectId)
	storyboards.set(projectId, storyboard)
	return storyboard
}

/**
 * The storyboard of the project that `findProjectId` returns. The result belongs to this project for good, even if the
 * user opens another one later.
 */
export async function findStoryboard(named?: string): Promise<Storyboard> {
	await takeOverStoryboard()
	return storyboardIn(await findProjectId(named))
}

onProjectRemoved(async (projectId) => {
	await takeOverStoryboard()
	const storyboard = storyboardIn(projectId)
	const { hasCommonJobs: isCopy } = await storyboard.read()
	await storyboard.remove()
	// In earlier releases all projects shared one storyboard. If this one is a copy of it, the old files are deleted too.
	if (isCopy) await Promise.all([singleStoryboardFile, singleScriptsFile].map((path) => rm(path, { force: true })))
})
