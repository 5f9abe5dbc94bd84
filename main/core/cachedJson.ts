import { rm } from 'node:fs/promises'
import { queueFileTask } from './fileQueue'
import { readJsonValue } from './jsonFile'
import { dropKeptWrite, replaceFileInTheEnd } from './keptWrites'

/**
 * The value of a JSON file, kept in memory once it is read. What a change has made counts at once; of several values that
 * wait to be written only the newest is, and one that the disk doesn't take is tried again.
 */
export class CachedJson<Value> {
	#value?: Value
	#reading?: Promise<Value>
	#writing?: Promise<void>
	#isRemoved = false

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

	/** Deletes the file for good: what somebody still changes reaches no disk. */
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
