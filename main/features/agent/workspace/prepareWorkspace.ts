import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { SEEDED_SKILLS } from './seededSkills'
import { WORKSPACE_GUIDE } from './workspaceGuide'

export const skillFileOf = (folder: string, name: string): string => join(folder, '.claude/skills', name, 'SKILL.md')

/** Writes this version's guide and recipes for agents into the workspace folder that the app has made. */
export async function prepareWorkspace(folder: string): Promise<void> {
	await writeText(join(folder, 'AGENTS.md'), WORKSPACE_GUIDE)
	for (const [name, recipe] of Object.entries(SEEDED_SKILLS)) await writeText(skillFileOf(folder, name), recipe)
}

async function writeText(path: string, text: string): Promise<void> {
	await mkdir(dirname(path), { recursive: true })
	await writeFile(path, text)
}
