import { dirname } from 'node:path'

/** The folders of the files that the user picked last, by the page's id. */
const pickedRoots = new Map<number, string[]>()

export const rememberPickedRoots = (pageId: number, paths: string[]): void =>
	void pickedRoots.set(pageId, [...new Set(paths.map((path) => dirname(path)))])

export const pickedRootsOf = (pageId: number): string[] => pickedRoots.get(pageId) ?? []
