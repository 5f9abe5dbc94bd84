/*
 * Starts an MCP server over standard input and output, with tools, an index resource and one
 * prompt for each recipe. The folders come from the environment once, and all parts share that
 * list.
 */
import type { McpPrompt, McpResource } from '../mcpMethods'
import { runMcpServer } from '../mcpServer'
import { MCP_VERSION, SKILLS_MCP_ENV } from '../process/mcpEnv'
import { discoverRecipes, parseSkillDirs, type Recipe, readRecipe } from './recipes'
import { json } from './skillAnswers'
import { skillTools } from './skillTools'

/** Serves the prompt skills and the recipes (`SKILL.md`). The app itself need not run for this. */
export async function serveSkills(): Promise<void> {
	const dirs = parseSkillDirs(process.env[SKILLS_MCP_ENV.dirs])
	// The set of prompts is fixed here for the whole conversation. The index searches the folders
	// again on each read, so a recipe added later appears there but gets no prompt.
	const recipes = await discoverRecipes(dirs)
	await runMcpServer({
		name: 'vellora-skills',
		version: MCP_VERSION,
		tools: skillTools(dirs),
		resources: [skillIndex(dirs)],
		prompts: recipes.map((recipe) => recipePrompt(dirs, recipe)),
	})
}

const skillIndex = (dirs: string[]): McpResource => ({
	uri: 'vellora://skills',
	name: 'skill index',
	description: 'Every discoverable SKILL.md recipe: name and one-line description.',
	mimeType: 'application/json',
	async read() {
		return json({ skills: (await discoverRecipes(dirs)).map(({ folder: _, ...recipe }) => recipe) })
	},
})

const recipePrompt = (dirs: string[], { name, description }: Recipe): McpPrompt => ({
	name,
	description,
	async get() {
		// Read on each request, so edits to a recipe take effect without a restart.
		const text = await readRecipe(dirs, name)
		if (text === undefined)
			throw new Error(`skill "${name}" is no longer readable (may have been deleted during the session)`)
		return { messages: [{ role: 'user', content: { text: `Execute the following SKILL.md recipe:\n\n${text}` } }] }
	},
})
