import { dirname } from 'node:path'

/** By page, the folders of the files that its user has picked last. */
const pickedRoots = new Map<number, string[]>()

export const rememberPickedRoots = (pageId: number, paths: string[]): void =>
	void pickedRoots.set(pageId, [...new Set(paths.map((path) => dirname(path)))])

export const pickedRootsOf = (pageId: number): string[] => pickedRoots.get(pageId) ?? []
