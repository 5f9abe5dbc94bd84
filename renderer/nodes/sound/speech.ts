import { type CanvasNode, SPEECH_VOICES, speechSettings } from '#shared'
import type { TextKey } from '../../core/locale'

const VOICE_NAMES: readonly TextKey[] = ['audio.voice.1', 'audio.voice.2', 'audio.voice.3']

export const AUDIO_VOICES = SPEECH_VOICES.map((voice, index) => ({ ...voice, name: VOICE_NAMES[index]! }))
type Voice = (typeof AUDIO_VOICES)[number]

export const AUDIO_SPEEDS = ['0.8x', '1.0x', '1.25x', '1.5x']
export const AUDIO_DURATIONS = [5, 10, 15, 30, 60]

/** How a node speaks. */
export interface Speech {
	voice: Voice
	speed: string
	/** How long it is to take. Most vendors need as long as the text does. */
	durationSec: number
}

export function speechOf(node: Pick<CanvasNode, 'data'>): Speech {
	const speech = speechSettings(node)
	return { ...speech, voice: AUDIO_VOICES.find(({ id }) => id === speech.voice.id)! }
}
