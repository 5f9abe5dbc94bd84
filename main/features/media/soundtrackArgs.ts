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
	/** When the voice's clip begins in the film. 0 if it has no clip. */
	startSec: number
}

interface Soundtrack {
	/** Sounds that all begin with the film. */
	sounds: Heard[]
	/** Voices that are played one after another. */
	voices: Voice[]
	/** Whether there are voices, either in `voices` or in the film itself. */
	isSpoken: boolean
}

/** The arguments that add sounds and voices to the film's own sound. The result is as long as its video track. */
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
	// Each track gets silence until the film ends, because in some mixes a track that ended early has silenced others.
	const padded = tracks.map((track, index) => `${track},apad=whole_dur=${end}[s${index}]`)
	const labels = tracks.map((_, index) => `[s${index}]`).join('')
	return [
		...['-y', ...inputs.flatMap(({ path }) => ['-i', path])],
		...['-filter_complex', `${padded.join(';')};${labels}${mixOf(tracks.length)},atrim=0:${end}[a]`],
		...['-map', '0:v', '-map', '[a]', '-c:v', 'copy', ...FILM_SOUND_ARGS, outputPath],
	]
}

/** Notes in the file that the film has voices, so that a song that is added to this film later is made quieter. */
export const markSpeech = (args: string[], isSpoken: boolean): string[] =>
	isSpoken ? args.toSpliced(-1, 0, '-metadata', `keywords=${SPEECH_MARK}`) : args

/**
 * Plays the voices one after another. Each begins with its clip, or once the voice before has ended. The lengths of the
 * voices aren't used for this, because many files state a wrong one.
 */
function speechOf(voices: Voice[], firstInput: number): string {
	const parts = voices.map(({ facts, startSec }, index) => {
		const until = startSec > 0 ? `apad=whole_dur=${startSec.toFixed(3)}` : 'anull'
		const voice = `${stereoOf(firstInput + index, facts)}[voice${index}]`
		return `${until}[until${index}];${voice};[until${index}][voice${index}]concat=v=0:a=1`
	})
	return [silence(0), ...parts].join(',')
}
