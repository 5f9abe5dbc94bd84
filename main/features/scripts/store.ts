import { newUuid, type ScriptRecord } from '#shared'
import { CachedJson } from '../../core/cachedJson'
import { scriptsFile } from '../../core/paths'

export const newScriptId = newUuid

/** Every screenplay that was parsed, newest first. None is ever removed. */
export class ScriptsStore {
	readonly #file = new CachedJson<ScriptRecord[]>(scriptsFile, (stored) => (Array.isArray(stored) ? stored : []))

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
}

export const scriptsStore = new ScriptsStore()
