import { type Heading, readHeading } from './headings'

/** A scene, or other text between two headings. Each request to a text model is about one block, or a part of it. */
export interface ScriptBlock {
	/** The `text` of the `Heading`. `null` for a text without any heading. */
	heading: string | null
	/** The heading as it is written. */
	line: string | null
	/** The text before the heading, such as a title page. */
	lead: string
	body: string
	kind: 'scene' | 'episode' | 'chapter'
	/** From 0. */
	epIndex: number
	/** The index of the line with the heading. 0 without a heading. */
	at: number
}

export interface SplitScript {
	/** In the order of the text. Headings without any text below them are included. */
	blocks: ScriptBlock[]
	isEpisodic: boolean
}

export function splitScript(text: string): SplitScript {
	const lines = text.split(/\r?\n/).map((line) => ({ line: line.trimEnd(), heading: readHeading(line) }))
	const isEpisodic = lines.some(({ heading }) => heading?.kind === 'episode')
	let open: ScriptBlock = { heading: null, line: null, lead: '', body: '', kind: 'scene', epIndex: 0, at: 0 }
	const blocks = [open]
	let episodes = 0
	let episode: string | undefined
	for (const [at, { line, heading }] of lines.entries()) {
		if (!heading || !opensBlock(heading)) {
			open.body += `${line}\n`
			continue
		}
		const kind = heading.kind === 'title' ? 'episode' : heading.kind
		if (isEpisodic && kind === 'episode') {
			episode = heading.text
			episodes++
		}
		const epIndex = Math.max(0, episodes - 1)
		open = { heading: heading.text, line: line.trim(), lead: '', body: '', kind, epIndex, at }
		blocks.push(open)
	}
	function opensBlock({ kind, text }: Heading): boolean {
		// Some screenplays repeat the episode's heading on every page.
		if (kind === 'episode') return text !== episode
		return kind === 'scene' || !isEpisodic || (kind === 'title' && episodes > 0)
	}
	for (const block of blocks) block.body = block.body.trim()
	return { blocks: joinLeads(blocks), isEpisodic }
}

/** Text before the first scene, or between an episode's heading and its first scene, becomes that scene's `lead`. */
function joinLeads(blocks: ScriptBlock[]): ScriptBlock[] {
	const joined: ScriptBlock[] = []
	let lead = ''
	for (const [index, block] of blocks.entries()) {
		const next = blocks[index + 1]
		const text = [lead, block.body].filter(Boolean).join('\n\n')
		const isLead =
			next && (block.heading === null || (block.kind !== 'scene' && (next.kind === 'scene' || !block.body)))
		if (!isLead) joined.push({ ...block, lead })
		else if (block.heading !== null) joined.push({ ...block, body: '' })
		lead = isLead ? text : ''
	}
	return joined.filter(({ heading, body }) => heading !== null || body)
}
