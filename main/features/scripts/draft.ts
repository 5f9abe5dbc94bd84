import { Failure, type ParsedScript, reason } from '#shared'
import { splitScript } from './splitScript'

/** A scene as it is written, before anybody has read it. */
export interface DraftScene {
	heading: string | null
	/** What stands before the heading. */
	lead: string
	body: string
	/** All of it, as the screenplay says it. */
	text: string
	epIndex?: number
}

export interface Draft extends Pick<ParsedScript, 'episodes'> {
	rawText: string
	scenes: DraftScene[]
}

export function toDraft(rawText: string): Draft {
	const { blocks, isEpisodic } = splitScript(rawText)
	// A marker with nothing under it is only a title.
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
