import { rm } from 'node:fs/promises'
import { queueFileTask } from './fileQueue'
import { readJsonValue } from './jsonFile'
import { dropKeptWrite, replaceFileInTheEnd } from './keptWrites'

/**
 * The value of a JSON file, kept in memory after the first read. Readers see a change at once, before it is written. If
 * several changes wait for the disk, only the newest value is written. A failed write is repeated later.
 */
export class CachedJson<Value> {
	#value?: Value
	#reading?: Promise<Value>
	#writing?: Promise<void>
	#isRemoved = false

	constructor(
		readonly path: string,
		/** Turns the parsed file into the value. `stored` is `null` if there is no readable file. */
		readonly toValue: (stored: unknown) => Value | Promise<Value>,
	) {}

	async read(): Promise<Value> {
		this.#reading ??= readJsonValue(this.path).then(this.toValue)
		const stored = await this.#reading
		this.#value ??= stored
		return this.#value
	}

	/** Changes the value. `change` gets the newest one, so changes at the same time aren't lost. */
	async change(change: (value: Value) => Value): Promise<Value> {
		await this.read()
		// Uses `#value` instead of the result of `read`, because another change may have happened during the `await`.
		const value = change(this.#value!)
		await this.#flush(value)
		return value
	}

	/** Deletes the file. Changes that are made afterwards aren't written any more. */
	async remove(): Promise<void> {
		this.#isRemoved = true
		await queueFileTask(this.path, async () => {
			dropKeptWrite(this.path)
			await rm(this.path, { force: true })
		})
	}

	#flush(value: Value): Promise<void> {
		this.#value = value
		this.#writing ??= queueFileTask(this.path, async () => {
			this.#writing = undefined
			if (!this.#isRemoved) await replaceFileInTheEnd(this.path, JSON.stringify(this.#value))
		})
		return this.#writing
	}
}
