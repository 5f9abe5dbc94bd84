import { accessSync, constants } from 'node:fs'
import { delimiter, isAbsolute, join } from 'node:path'

/** The full path of the first of these programs that can be run, looked up on PATH as the system does. */
export function findProgram(...names: string[]): string | undefined {
	const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean)
	const endings = process.platform === 'win32' ? ['', '.exe', '.cmd'] : ['']
	for (const name of names) {
		const places = isAbsolute(name) ? [name] : folders.map((folder) => join(folder, name))
		const found = places.flatMap((place) => endings.map((ending) => place + ending)).find(canRun)
		if (found) return found
	}
	return undefined
}

function canRun(path: string): boolean {
	try {
		accessSync(path, constants.X_OK)
		return true
	} catch {
		return false
	}
}
