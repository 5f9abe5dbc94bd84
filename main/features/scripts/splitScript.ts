/** What a text model is asked for at a time: a scene, or what stands between two headings. */
export interface ScriptBlock {
	index: number
	/** The line that opened it; null for a text before the first one. */
	heading: string | null
	body: string
	kind: 'scene' | 'episode' | 'chapter'
	/** From 0. */
	epIndex: number
	location: string | null
	timeOfDay: string | null
}

const NUMERAL = '[0-9一二三四五六七八九十百]'
const EPISODE = new RegExp(`^[ \\t]*(?:(?:ep|episode)\\s*\\d+|act\\s*${NUMERAL}+|第${NUMERAL}+[部幕卷话篇集])$`, 'i')
const CHAPTER = new RegExp(`^[ \\t]*第${NUMERAL}+[章回]`)
const MARKDOWN = /^#{1,6}[ \t]+(.+)$/
/** Shooting scripts number their scenes: "12A INT. HOUSE - DAY 12A", "第3场 内景 客厅". */
const SCENE_NUMBER = `(?:第${NUMERAL}+场|([a-z]?\\d+[a-z]?))(?:[ \\t]*[.、:：)）][ \\t]*|[ \\t]+)`
const SCENE = new RegExp(
	`^[ \\t]*(?:${SCENE_NUMBER})?((?:int\\.(?:/ext\\.)?|ext\\.(?:/int\\.)?|est\\.|i/e|内外景|内景|外景)[. \\t]+(.+))$`,
	'i',
)

export const hasEpisodes = (text: string): boolean => text.split(/\r?\n/).some((line) => EPISODE.test(line.trimEnd()))

export function splitScript(text: string): ScriptBlock[] {
	const isEpisodic = hasEpisodes(text)
	const blocks: ScriptBlock[] = []
	let open = { heading: null as string | null, location: null as string | null, timeOfDay: null as string | null }
	let kind: ScriptBlock['kind'] = 'scene'
	let episodes = 0
	let lines: string[] = []

	const close = () => {
		const body = lines.join('\n').trim()
		const epIndex = Math.max(0, episodes - 1)
		if (open.heading !== null || body) blocks.push({ index: blocks.length, ...open, body, kind, epIndex })
		lines = []
	}
	const start = (next: ScriptBlock['kind'], heading: Partial<typeof open>) => {
		close()
		kind = next
		open = { heading: null, location: null, timeOfDay: null, ...heading }
	}
	for (const line of text.split(/\r?\n/).map((line) => line.trimEnd())) {
		const title = MARKDOWN.exec(line)?.[1]
		if (EPISODE.test(line) || title !== undefined) {
			start('episode', { heading: title ?? line.trim() })
			if (isEpisodic) episodes++
		} else if (!isEpisodic && CHAPTER.test(line)) start('chapter', { heading: line.trim() })
		else if (SCENE.test(line)) start('scene', parseSceneHeading(line))
		else lines.push(line)
	}
	close()
	return blocks
}

/** "INT. KITCHEN - NIGHT" is in the kitchen, at night. */
export function parseSceneHeading(line: string): Pick<ScriptBlock, 'heading' | 'location' | 'timeOfDay'> {
	const [, number, marked, place] = SCENE.exec(line.trimEnd()) ?? []
	if (marked === undefined || place === undefined) return { heading: line.trim(), location: null, timeOfDay: null }
	// It stands on both sides.
	const withoutNumber = (text: string) => (number ? text.replace(new RegExp(`[ \\t]+${number}$`, 'i'), '') : text)
	const heading = withoutNumber(marked)
	const rest = withoutNumber(place)
	const parts = /^(.+?)[ \t]*[-–—][ \t]*(.+)$/.exec(rest) ?? /^(.+) -(.*)$/.exec(rest)
	return { heading, location: (parts?.[1] ?? rest).trim(), timeOfDay: parts?.[2]?.trim() ?? null }
}
