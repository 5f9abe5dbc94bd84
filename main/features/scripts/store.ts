import { newUuid, type ScriptRecord } from '#shared'
import { CachedJson } from '../../core/cachedJson'
import { scriptsFileOf } from '../../core/paths'
import { findProjectId, getCanvasManifest } from '../canvas/projects'
import { takeOverStoryboard } from './takeOverStoryboard'

export const newScriptId = newUuid

/** Every screenplay that was parsed in a project, newest first. None is ever removed. */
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

	/** Makes a script the newest one: a new one, or one that was so before. */
	async putFirst(script: ScriptRecord): Promise<void> {
		await this.#file.change((scripts) => [script, ...scripts.filter(({ id }) => id !== script.id)])
	}

	/** Changes a script in its place. */
	async update(script: ScriptRecord): Promise<void> {
		await this.#file.change((scripts) => scripts.map((other) => (other.id === script.id ? script : other)))
	}

	/** They go with their project. */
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

/** Those of the project that somebody names, or of the open one. */
export async function findScripts(named?: string): Promise<ScriptsStore> {
	await takeOverStoryboard()
	return scriptsIn(await findProjectId(named))
}

/** Copies of a storyboard have scripts of the same ids: that of the named or open project comes first. */
export async function findScript(id: string, projectId?: string): Promise<ScriptRecord | undefined> {
	const first = await (await findScripts(projectId)).get(id)
	if (first) return first
	const { projects } = await getCanvasManifest()
	const found = await Promise.all(projects.map((project) => scriptsIn(project.id).get(id)))
	return found.find((script) => script !== undefined)
}
