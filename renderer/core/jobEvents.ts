import type { JobEvent } from '#shared'
import { ipcClient } from './ipcClient'

/** By job id. */
type JobEvents = ReadonlyMap<string, JobEvent>

const listeners = new Set<(events: JobEvents) => void>()
let unsubscribe: (() => void) | undefined

/** Calls `listener` with the events of all jobs until the returned function is called. A page has one subscription. */
export function onJobEvents(listener: (events: JobEvents) => void): () => void {
	listeners.add(listener)
	unsubscribe ??= ipcClient.jobs.events.subscribe((events) => {
		const byJob = new Map(events.map((event) => [event.jobId, event]))
		for (const listener of [...listeners]) listener(byJob)
	})
	return () => {
		listeners.delete(listener)
		if (listeners.size > 0) return
		unsubscribe?.()
		unsubscribe = undefined
	}
}

const LISTED_AFTER_MS = 1000

/** Calls `read` a second after a job event that `mayHold` accepts. Further events within that second share the call. */
export function followJobList(mayHold: (event: JobEvent) => boolean, read: () => void): () => void {
	let timer: ReturnType<typeof setTimeout> | undefined
	const readSoon = () => {
		timer ??= setTimeout(() => {
			timer = undefined
			read()
		}, LISTED_AFTER_MS)
	}
	const stop = onJobEvents((events) => [...events.values()].some(mayHold) && readSoon())
	return () => {
		stop()
		clearTimeout(timer)
	}
}
