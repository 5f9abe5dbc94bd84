import { readdir, readFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { CliSkill } from '#shared'
import { defaultAgentWorkspaceDir } from '../../core/paths'
import { readAgentSettings } from './agentSettings'
import { skillFileOf } from './workspace/prepareWorkspace'

const SKILL_NAME_PATTERN = /^[a-z0-9][a-z0-9-]*$/
const SKILL_BODY_MAX_CHARS = 8000

interface SkillFolders {
	builtinDir?: string
	homeDir?: string
	workspaceDir?: string
}

/** The recipes that agents find, one a name: the project's own go before the user's, and those before the app's. */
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

/** A skill is called as its file says, or else as its folder. */
async function readSkillsFolder(folder: string, source: CliSkill['source']): Promise<CliSkill[]> {
	const names = await readdir(join(folder, '.claude/skills')).catch(() => [])
	const skills = await Promise.all(
		names.map(async (folderName) => {
			const text = await readFile(skillFileOf(folder, folderName), 'utf8').catch(() => undefined)
			if (text === undefined) return []
			const { name: ownName, description } = parseSkillFrontMatter(text)
			const name = [ownName, folderName].find((candidate) => candidate && SKILL_NAME_PATTERN.test(candidate))
			const body = readSkillBody(text)
			return name ? [{ name, ...(description && { description }), ...(body && { body }), source }] : []
		}),
	)
	return skills.flat()
}

/** The lines between the two markers at the start, and those after them; nothing without markers. */
function splitSkill(text: string): { facts: string[]; recipe: string[] } | undefined {
	const lines = text.replace(/^\uFEFF/, '').split(/\r?\n/)
	const isMarker = (line: string) => line.trim() === '---'
	const end = lines.findIndex((line, index) => index > 0 && isMarker(line))
	return isMarker(lines[0]!) && end > 0 ? { facts: lines.slice(1, end), recipe: lines.slice(end + 1) } : undefined
}

function parseSkillFrontMatter(text: string): { name?: string; description?: string } {
	const found: Record<string, string> = {}
	for (const line of splitSkill(text)?.facts ?? []) {
		const [, key, written = ''] = /^([A-Za-z][\w-]*):\s*(.*)$/.exec(line) ?? []
		const value = written.trim()
		// The text of such a value stands in the lines below.
		if ((key !== 'name' && key !== 'description') || /^[>|][+-]?$/.test(value)) continue
		const bare = value.replace(/^(["'])(.*)\1$/, '$2').trim()
		if (bare) found[key] = bare
	}
	return found
}

const readSkillBody = (text: string): string | undefined =>
	splitSkill(text)?.recipe.join('\n').trim().slice(0, SKILL_BODY_MAX_CHARS) || undefined
