import { type CanvasNode, type JobRecord, type NodeData, SPEECH_VOICES, speechSettings } from '#shared'
import type { TextKey } from '../../core/locale'
import { textOf } from '../nodeFields'

const VOICE_NAMES: readonly TextKey[] = ['audio.voice.1', 'audio.voice.2', 'audio.voice.3']

export const AUDIO_VOICES = SPEECH_VOICES.map((voice, index) => ({ ...voice, name: VOICE_NAMES[index]! }))
type Voice = (typeof AUDIO_VOICES)[number]

export const AUDIO_SPEEDS = ['0.8x', '1.0x', '1.25x', '1.5x']
export const AUDIO_DURATIONS = [5, 10, 15, 30, 60]

/** The settings for a node's next speech. */
export interface Speech {
	voice: Voice
	speed: string
	/** How long the speech should be. `useIsTimed` tells whether the vendor can be asked for a length. */
	durationSec: number
}

/** Is the node's sound speech that was generated? Songs and uploaded sounds aren't, even if the node has a prompt. */
export const showsSpeech = (node: Pick<CanvasNode, 'data'>): boolean => hasSpoken(node) && !textOf(node.data?.audioName)

/** Has the node generated speech? Also true after the user has replaced that with an uploaded file. */
export const hasSpoken = ({ data = {} }: Pick<CanvasNode, 'data'>): boolean =>
	Boolean(textOf(data.audioUrl) && (data.spoken || (textOf(data.prompt) && textOf(data.model))))

export function speechOf(node: Pick<CanvasNode, 'data'>): Speech {
	const speech = speechSettings(node)
	return { ...speech, voice: AUDIO_VOICES.find(({ id }) => id === speech.voice.id)! }
}

/** What a node stores about generated speech, taken from the input of its job. */
export function spokenIn({ prompt, voice, speed }: JobRecord['input']): NodeData['spoken'] {
	const factor = Number(speed ?? 1)
	return { text: prompt, voice, speed: `${Number.isInteger(factor) ? factor.toFixed(1) : factor}x` }
}

/** The text, voice and speed of the node's speech. Speech of earlier releases gets the node's present settings. */
export function spokenOf({ data = {} }: Pick<CanvasNode, 'data'>): Pick<Speech, 'voice' | 'speed'> & { text: string } {
	const { text, ...how } = Object(data.spoken ?? { ...data, text: data.prompt })
	return { text: textOf(text) ?? '', ...speechOf({ data: how }) }
}
