import { readdir, readFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { CliSkill } from '#shared'
import { defaultAgentWorkspaceDir } from '../../core/paths'
import { readAgentSettings } from './agentSettings'
import { parseSkillFile, SKILL_NAME } from './skillFile'
import { skillFileOf } from './workspace/prepareWorkspace'

const SKILL_BODY_MAX_CHARS = 8000

interface SkillFolders {
	builtinDir?: string
	homeDir?: string
	workspaceDir?: string
}

/**
 * The recipes (`SKILL.md`) that the chat offers as "/name". If several have the same name, the one in the agent's
 * workspace folder counts, else the user's, else the app's.
 */
export async function listCliSkills(folders: SkillFolders = {}): Promise<CliSkill[]> {
	const { builtinDir = defaultAgentWorkspaceDir, homeDir = homedir() } = folders
	const workspaceDir = folders.workspaceDir ?? (await readAgentSettings()).workspaceDir ?? defaultAgentWorkspaceDir
	const lists = await Promise.all([
		readSkillsFolder(builtinDir, 'builtin'),
		readSkillsFolder(homeDir, 'user'),
		readSkillsFolder(workspaceDir, 'project'),
	])
	const byName = new Map(lists.flat().map((skill) => [skill.name, skill]))
	return [...byName.values()].sort((a, b) => a.name.localeCompare(b.name))
}

/** Reads the recipes in a folder. Their names come from the `SKILL.md` files, or else from their own folders. */
async function readSkillsFolder(folder: string, source: CliSkill['source']): Promise<CliSkill[]> {
	const names = await readdir(join(folder, '.claude/skills')).catch(() => [])
	const skills = await Promise.all(
		names.map(async (folderName) => {
			const text = await readFile(skillFileOf(folder, folderName), 'utf8').catch(() => undefined)
			if (text === undefined) return []
			const skill = parseSkillFile(text)
			const name = [skill.name, folderName].find((candidate) => candidate && SKILL_NAME.test(candidate))
			const body = skill.body?.slice(0, SKILL_BODY_MAX_CHARS)
			return name ? [{ ...skill, name, ...(body && { body }), source }] : []
		}),
	)
	return skills.flat()
}
