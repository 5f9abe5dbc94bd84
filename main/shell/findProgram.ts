import { accessSync, constants, statSync } from 'node:fs'
import { delimiter, extname, resolve, sep } from 'node:path'

/** The full path of the first of these programs that can be run, looked up on PATH as the system does. */
export function findProgram(...names: string[]): string | undefined {
	for (const name of names) {
		const found = findExecutable(name, process.env.PATH ?? '')
		if (found) return found
	}
	return undefined
}

/**
 * The full path of a program in one of the folders that `path` lists, as the variable `PATH` does. If `name` contains a
 * folder, it already is a path and isn't looked up.
 */
export function findExecutable(name: string, path: string): string | undefined {
	if (name.includes('/') || name.includes(sep)) return canRun(name) ? resolve(name) : undefined
	const names = fileNamesOf(name)
	const folders = path.split(delimiter).filter(Boolean)
	return folders.flatMap((folder) => names.map((file) => resolve(folder, file))).find(canRun)
}

function fileNamesOf(name: string): string[] {
	if (process.platform !== 'win32' || extname(name)) return [name]
	return (process.env.PATHEXT || '.COM;.EXE;.BAT;.CMD').split(';').map((ending) => name + ending)
}

function canRun(path: string): boolean {
	try {
		accessSync(path, constants.X_OK)
		return statSync(path).isFile()
	} catch {
		return false
	}
}
