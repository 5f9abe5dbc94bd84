import { Failure, type ParsedScript, reason } from '#shared'
import { splitScript } from './splitScript'

/** A scene as the screenplay has it, before a model has read it. */
export interface DraftScene {
	heading: string | null
	/** The text before the heading, such as a title page. */
	lead: string
	body: string
	/** The whole text of the scene: `lead`, heading and `body`. */
	text: string
	epIndex?: number
}

export interface Draft extends Pick<ParsedScript, 'episodes'> {
	rawText: string
	scenes: DraftScene[]
}

export function toDraft(rawText: string): Draft {
	const { blocks, isEpisodic } = splitScript(rawText)
	// An episode or chapter heading without any text below it is only a title, not a scene.
	const scenes = blocks.filter(({ kind, lead, body }) => kind === 'scene' || lead || body)
	if (scenes.length === 0) throw new Failure(reason('nothingToParse'))
	const titles = blocks.filter(({ kind }) => kind === 'episode')
	return {
		rawText,
		scenes: scenes.map(({ heading, line, lead, body, epIndex }) => ({
			heading,
			lead,
			body,
			text: [lead, line, body].filter(Boolean).join('\n'),
			...(isEpisodic && { epIndex }),
		})),
		...(isEpisodic && { episodes: titles.map(({ epIndex, heading }) => ({ index: epIndex, title: heading! })) }),
	}
}
