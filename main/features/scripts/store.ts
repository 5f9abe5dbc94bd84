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

	/** `build` makes the new record from those that are there at that moment. */
	async create(build: (scripts: ScriptRecord[]) => ScriptRecord): Promise<ScriptRecord> {
		const [created] = await this.#file.change((scripts) => [build(scripts), ...scripts])
		return created!
	}
}

export const scriptsStore = new ScriptsStore()
