import { readdir, readFile, stat } from 'node:fs/promises'
import { delimiter, join, resolve, sep } from 'node:path'
import { parseSkillFile, SKILL_NAME } from '../../skillFile'

const MAX_LISTED_FILES = 200
const UNLISTED = /^(\..*|node_modules)$/

export interface Recipe {
	name: string
	description?: string
	folder: string
}

export const parseSkillDirs = (list = ''): string[] =>
	list
		.split(delimiter)
		.map((dir) => dir.trim())
		.filter(Boolean)

/**
 * Finds the recipes that have a valid name, both in their text and as their folder. If the folders of several have the
 * same name, the first one counts.
 */
export async function discoverRecipes(dirs: string[]): Promise<Recipe[]> {
	const found = new Map<string, Recipe>()
	for (const dir of dirs) {
		for (const entry of await readdir(dir, { withFileTypes: true }).catch(() => [])) {
			if (!entry.isDirectory() || !SKILL_NAME.test(entry.name) || found.has(entry.name)) continue
			const folder = join(dir, entry.name)
			const { name, description } = parseSkillFile((await readRecipeText(folder)) ?? '')
			if (name && SKILL_NAME.test(name)) found.set(entry.name, { name, ...(description && { description }), folder })
		}
	}
	return [...found.values()]
}

const readRecipeText = (folder: string): Promise<string | undefined> =>
	readFile(join(folder, 'SKILL.md'), 'utf8').catch(() => undefined)

/** The folders that may hold the recipe. Its name may be that of its folder, or the one in its text. */
async function foldersOf(dirs: string[], name: string): Promise<string[]> {
	const recipes = await discoverRecipes(dirs)
	return [...dirs.map((dir) => join(dir, name)), ...recipes.filter((one) => one.name === name).map((one) => one.folder)]
}

export async function readRecipe(dirs: string[], name: string): Promise<string | undefined> {
	for (const folder of await foldersOf(dirs, name)) {
		const text = await readRecipeText(folder)
		if (text !== undefined) return text
	}
}

export async function findRecipeFolder(dirs: string[], name: string): Promise<string | undefined> {
	for (const folder of await foldersOf(dirs, name)) {
		const found = await stat(folder).catch(() => undefined)
		if (found?.isDirectory()) return folder
	}
}

/** The files of a recipe, without `UNLISTED` ones, as paths inside its folder. At most `MAX_LISTED_FILES`. */
export async function listRecipeFiles(folder: string, inside = ''): Promise<string[]> {
	const files: string[] = []
	for (const entry of await readdir(join(folder, inside), { withFileTypes: true }).catch(() => [])) {
		if (UNLISTED.test(entry.name)) continue
		const path = inside ? `${inside}/${entry.name}` : entry.name
		if (entry.isDirectory()) files.push(...(await listRecipeFiles(folder, path)))
		else files.push(path)
		if (files.length >= MAX_LISTED_FILES) break
	}
	return files.slice(0, MAX_LISTED_FILES)
}

/** The full path of the file; `undefined` if it lies outside the folder. Links aren't followed. */
export function resolveInside(folder: string, file: string): string | undefined {
	const root = resolve(folder)
	const path = resolve(root, file)
	return path === root || path.startsWith(root + sep) ? path : undefined
}
