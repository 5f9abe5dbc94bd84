import { queueFileTask } from './fileQueue'
import { readJsonValue } from './jsonFile'
import { replaceFileInTheEnd } from './keptWrites'

/**
 * The value of a JSON file, kept in memory once it is read. What a change has made counts at once; of several values that
 * wait to be written only the newest is, and one that the disk doesn't take is tried again.
 */
export class CachedJson<Value> {
	#value?: Value
	#reading?: Promise<Value>
	#writing?: Promise<void>

	constructor(
		readonly path: string,
		/** Makes the value of what the file holds; null when it holds nothing. */
		readonly toValue: (stored: unknown) => Value | Promise<Value>,
	) {}

	async read(): Promise<Value> {
		this.#reading ??= readJsonValue(this.path).then(this.toValue)
		const stored = await this.#reading
		this.#value ??= stored
		return this.#value
	}

	/** One step: no other change comes between reading and changing. */
	async change(change: (value: Value) => Value): Promise<Value> {
		await this.read()
		// Not what the read gave: another change may have come since.
		const value = change(this.#value!)
		await this.#flush(value)
		return value
	}

	#flush(value: Value): Promise<void> {
		this.#value = value
		this.#writing ??= queueFileTask(this.path, () => {
			this.#writing = undefined
			return replaceFileInTheEnd(this.path, JSON.stringify(this.#value))
		})
		return this.#writing
	}
}
