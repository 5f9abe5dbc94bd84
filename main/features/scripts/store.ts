import { newUuid, type ScriptRecord } from '#shared'
import { CachedJson } from '../../core/cachedJson'
import { scriptsFileOf } from '../../core/paths'
import { findProjectId, getCanvasManifest } from '../canvas/projects'
import { takeOverStoryboard } from './takeOverStoryboard'

export const newScriptId = newUuid

/** All screenplays that were read in a project, newest first. They stay until the project is deleted. */
export class ScriptsStore {
	readonly #file: CachedJson<ScriptRecord[]>

	constructor(projectId: string) {
		this.#file = new CachedJson(scriptsFileOf(projectId), (stored) => (Array.isArray(stored) ? stored : []))
	}

	list(): Promise<ScriptRecord[]> {
		return this.#file.read()
	}

	async get(id: string): Promise<ScriptRecord | undefined> {
		return (await this.list()).find((script) => script.id === id)
	}

	/** Makes a new or an older script the newest one. */
	async putFirst(script: ScriptRecord): Promise<void> {
		await this.#file.change((scripts) => [script, ...scripts.filter(({ id }) => id !== script.id)])
	}

	/** Changes a script in its place. */
	async update(script: ScriptRecord): Promise<void> {
		await this.#file.change((scripts) => scripts.map((other) => (other.id === script.id ? script : other)))
	}

	/** Deletes all scripts, because their project was deleted. */
	remove(): Promise<void> {
		return this.#file.remove()
	}
}

const stores = new Map<string, ScriptsStore>()

export function scriptsIn(projectId: string): ScriptsStore {
	const store = stores.get(projectId) ?? new ScriptsStore(projectId)
	stores.set(projectId, store)
	return store
}

/** The scripts of the project that `findProjectId` returns. */
export async function findScripts(named?: string): Promise<ScriptsStore> {
	await takeOverStoryboard()
	return scriptsIn(await findProjectId(named))
}

/** Finds a script in any project. The named or open one comes first, because copied storyboards share script ids. */
export async function findScript(id: string, projectId?: string): Promise<ScriptRecord | undefined> {
	const first = await (await findScripts(projectId)).get(id)
	if (first) return first
	const { projects } = await getCanvasManifest()
	const found = await Promise.all(projects.map((project) => scriptsIn(project.id).get(id)))
	return found.find((script) => script !== undefined)
}
