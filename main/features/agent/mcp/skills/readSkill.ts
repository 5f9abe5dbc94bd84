/*
 * Answers with the text of a recipe, the list of its files, or the content of one of them. The
 * handler rules out bad input and contradictory requests before it looks at the disk. Problems
 * become error outputs that the agent can read and act on, and an unknown name is answered with
 * the names that exist.
 */
import { readFile, stat } from 'node:fs/promises'
import * as z from 'zod'
import { SKILL_NAME } from '../../skillFile'
import type { McpTool, McpToolOutput } from '../mcpMethods'
import { discoverRecipes, findRecipeFolder, listRecipeFiles, readRecipe, resolveInside } from './recipes'
import { failure, json } from './skillAnswers'

/**
 * Compared with the size on disk in bytes, not with the length of the text. A file of exactly this
 * size is still read.
 */
const MAX_FILE_BYTES = 262_144

const ReadSkillInput = z.object({ name: z.string(), file: z.string().optional(), listFiles: z.boolean().optional() })

export const readSkill = (dirs: string[]): McpTool => ({
	name: 'read_skill',
	description:
		'Reads a recipe (SKILL.md) by its name, such as `ad-video`: how to carry out a job in several steps. Call `list_skills` first, then read what fits the task. An unknown name answers with the names there are. A recipe may come with more files, such as scripts and references: list them with `listFiles`, and read one with `file`.',
	inputSchema: {
		type: 'object',
		properties: {
			name: { type: 'string', description: 'The name of the recipe, such as `ad-video`.' },
			file: { type: 'string', description: "A path in the recipe's folder, such as `scripts/build.sh`." },
			listFiles: { type: 'boolean', description: "Lists the files of the recipe's folder instead." },
		},
		required: ['name'],
	},
	async handler(input) {
		const checked = ReadSkillInput.safeParse(input)
		if (!checked.success) return failure(checked.error.issues.map(({ message }) => message).join('; '))
		const { name, file, listFiles } = checked.data
		// Must come before the lookups, because they join the name to each folder to form a path.
		if (!SKILL_NAME.test(name)) return failure(`Invalid skill name: ${name}`)
		// `listFiles: false` is the same as leaving it out, while an empty `file` counts as given.
		if (file !== undefined && listFiles) return failure('Provide either file or listFiles, not both')
		if (file === undefined && !listFiles) {
			const text = await readRecipe(dirs, name)
			return text === undefined ? notFound(dirs, name) : { text }
		}
		const folder = await findRecipeFolder(dirs, name)
		if (!folder) return notFound(dirs, name)
		return file === undefined ? json({ name, files: await listRecipeFiles(folder) }) : readOneFile(folder, file)
	},
})

async function notFound(dirs: string[], name: string): Promise<McpToolOutput> {
	const names = (await discoverRecipes(dirs)).map((recipe) => recipe.name)
	return failure(`Skill "${name}" not found. Candidates: ${names.join(', ') || '(none)'}`)
}

async function readOneFile(folder: string, file: string): Promise<McpToolOutput> {
	// Resolves `file` against the recipe's folder: `scripts/build.sh` stays inside, but
	// `../other/SKILL.md` leads out and gives `undefined`.
	const path = resolveInside(folder, file)
	if (!path) return failure(`File path out of bounds: ${file}`)
	try {
		// Asks for the size first, so that a file over the limit is never loaded into memory. A
		// missing file makes `stat` throw and ends in the `catch` below.
		const { size } = await stat(path)
		if (size > MAX_FILE_BYTES) return failure(`File too large (${size} bytes, limit ${MAX_FILE_BYTES}): ${file}`)
		return { text: await readFile(path, 'utf8') }
	} catch {
		return failure(`Cannot read file: ${file}`)
	}
}
