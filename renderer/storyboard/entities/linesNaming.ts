import { type ParsedScene, withoutVoiceNote } from '#shared'
import { entityKey, type ProjectEntity } from './projectEntities'

const MOST_LINES = 12
const MOST_CHARS = 1500

const textOf = ({ text, heading, summary, beats, shots }: ParsedScene): string =>
	text ?? [heading, summary, ...beats.map((beat) => beat.text), ...shots.map(({ desc }) => desc)].join('\n')

const LATIN = '[\\p{Script=Latin}\\d]'

/**
 * Finds a name in a text. A Latin name has to be a whole word or its plural, so "Al" isn't found in "always". Chinese
 * has no spaces between words.
 */
function finderOf(name: string): RegExp {
	const word = name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replace(/\s+/g, '\\s+')
	const isLatin = new RegExp(LATIN, 'u').test(name)
	return new RegExp(isLatin ? `(?<!${LATIN})${word}s?(?!${LATIN})` : word, 'iu')
}

/** The first lines of the screenplay that name an entity. For a place, the first lines of its scenes. */
export function linesNaming({ category, name }: ProjectEntity, scenes: readonly ParsedScene[]): string[] {
	const isPlace = category === 'scene'
	const finder = finderOf(name.trim())
	const isMeant = ({ heading }: ParsedScene) => entityKey('scene', heading) === entityKey('scene', name)
	const meant = isPlace ? scenes.filter(isMeant) : scenes
	const lines = meant
		.flatMap((scene) => textOf(scene).split('\n'))
		.map((line) => line.trim())
		// Leaves out lines that hold only the name: that of a speaker above the dialogue, or the heading of a scene.
		.filter((line) => line && withoutVoiceNote(line).toLowerCase() !== name.trim().toLowerCase())
		.filter((line) => isPlace || finder.test(line))
	let room = MOST_CHARS
	return [...new Set(lines)].slice(0, MOST_LINES).filter((line) => {
		room -= line.length
		return room >= 0
	})
}
