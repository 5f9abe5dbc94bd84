const lastTaskOf = new Map<string, Promise<unknown>>()

/** Runs the tasks of one file one after another, in call order; different files don't wait for each other. */
export function queueFileTask<T>(path: string, task: () => Promise<T>): Promise<T> {
	const previous = lastTaskOf.get(path) ?? Promise.resolve()
	const run = previous.then(task, task)
	lastTaskOf.set(path, run)
	const forget = () => {
		if (lastTaskOf.get(path) === run) lastTaskOf.delete(path)
	}
	run.then(forget, forget)
	return run
}

/** Resolves once no file task is waiting or under way, those queued meanwhile included. */
export async function fileTasksSettled(): Promise<void> {
	while (lastTaskOf.size > 0) await Promise.allSettled(lastTaskOf.values())
}
