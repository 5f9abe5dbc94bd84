/** The names that recipes may have. */
export const SKILL_NAME = /^[a-z0-9][a-z0-9-]*$/

interface SkillFile {
	name?: string
	description?: string
	/** The recipe itself, which follows the header. */
	body?: string
}

/** Reads a `SKILL.md`. A header between two `---` lines holds name and description; without it the result is empty. */
export function parseSkillFile(text: string): SkillFile {
	const lines = text.replace(/^\uFEFF/, '').split(/\r?\n/)
	const isMarker = (line: string) => line.trim() === '---'
	const end = lines.findIndex((line, index) => index > 0 && isMarker(line))
	if (!isMarker(lines[0]!) || end < 0) return {}
	const found: SkillFile = {}
	for (const line of lines.slice(1, end)) {
		const [, key, written = ''] = /^([A-Za-z][\w-]*):\s*(.*)$/.exec(line) ?? []
		const value = written.trim()
		// `>` and `|` announce a text in the lines below, which isn't read.
		if ((key !== 'name' && key !== 'description') || /^[>|][+-]?$/.test(value)) continue
		const bare = value.replace(/^(["'])(.*)\1$/, '$2').trim()
		if (bare) found[key] = bare
	}
	const body = lines
		.slice(end + 1)
		.join('\n')
		.trim()
	return { ...found, ...(body && { body }) }
}
