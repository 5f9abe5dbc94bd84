import { queueFileTask } from './fileQueue'
import { readJsonValue, replaceJsonFile } from './jsonFile'

/** The list that a file holds; a file without one counts as empty. */
export async function readJsonList(path: string): Promise<unknown[]> {
	const value = await readJsonValue(path)
	return Array.isArray(value) ? value : []
}

/** Lets `change` read the list and write another one. No other change of the file happens in between. */
export function changeJsonList<Result>(
	path: string,
	change: (stored: unknown[], write: (list: unknown[]) => Promise<void>) => Promise<Result>,
): Promise<Result> {
	const write = (list: unknown[]) => replaceJsonFile(path, list)
	return queueFileTask(path, async () => change(await readJsonList(path), write))
}
