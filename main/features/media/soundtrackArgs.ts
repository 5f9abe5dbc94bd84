import { type MediaFacts, SPEECH_MARK } from './ffprobe'
import { FILM_SOUND_ARGS } from './gridMergeArgs'
import { mixOf, silence, stereoOf } from './joinClips'

/** How loud music is under a voice, as a share of its own strength. */
export const BED_VOLUME = 0.25

interface Heard {
	path: string
	facts: MediaFacts
}

export interface Voice extends Heard {
	/** When its clip begins; 0 for one without. */
	startSec: number
}

interface Soundtrack {
	/** All from the film's beginning. */
	sounds: Heard[]
	/** One after another. */
	voices: Voice[]
	/** By these, or by the film itself. */
	isSpoken: boolean
}

/** The film with the others beside its own sound, as long as its picture. */
export function buildSoundtrackArgs(
	film: Heard,
	{ sounds, voices, isSpoken }: Soundtrack,
	outputPath: string,
): string[] {
	const inputs = [film, ...sounds, ...voices]
	const volume = isSpoken ? `,volume=${BED_VOLUME}` : ''
	const beds = sounds.map(({ facts }, index) => `${stereoOf(1 + index, facts)}${volume}`)
	const speech = voices.length > 0 ? [speechOf(voices, 1 + sounds.length)] : []
	const tracks = [stereoOf(0, film.facts), ...beds, ...speech]
	const end = film.facts.durationSec.toFixed(3)
	// All to the end: a track that stops before has silenced others.
	const padded = tracks.map((track, index) => `${track},apad=whole_dur=${end}[s${index}]`)
	const labels = tracks.map((_, index) => `[s${index}]`).join('')
	return [
		...['-y', ...inputs.flatMap(({ path }) => ['-i', path])],
		...['-filter_complex', `${padded.join(';')};${labels}${mixOf(tracks.length)},atrim=0:${end}[a]`],
		...['-map', '0:v', '-map', '[a]', '-c:v', 'copy', ...FILM_SOUND_ARGS, outputPath],
	]
}

/** Whoever joins a song to this film later can tell whether it lies under voices. */
export const markSpeech = (args: string[], isSpoken: boolean): string[] =>
	isSpoken ? args.toSpliced(-1, 0, '-metadata', `keywords=${SPEECH_MARK}`) : args

/**
 * Each voice begins with its clip, or once the one before has ended. Nobody has to know when that is: many files tell
 * their length wrongly.
 */
function speechOf(voices: Voice[], firstInput: number): string {
	const parts = voices.map(({ facts, startSec }, index) => {
		const until = startSec > 0 ? `apad=whole_dur=${startSec.toFixed(3)}` : 'anull'
		const voice = `${stereoOf(firstInput + index, facts)}[voice${index}]`
		return `${until}[until${index}];${voice};[until${index}][voice${index}]concat=v=0:a=1`
	})
	return [silence(0), ...parts].join(',')
}
