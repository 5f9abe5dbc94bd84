import type { CanvasNode } from '#shared'
import type { TextKey } from '../../app/locale'
import { textOf } from '../nodeFields'

interface Voice {
	/** As nodes store it. */
	label: string
	/** As vendors know it. */
	id: string
	name: TextKey
}

const DEFAULT_VOICE: Voice = { label: 'male-warm', id: 'male-qn-qingse', name: 'audio.voice.1' }

export const AUDIO_VOICES: readonly Voice[] = [
	DEFAULT_VOICE,
	{ label: 'female-soft', id: 'female-shaonv', name: 'audio.voice.2' },
	{ label: 'narrator', id: 'presenter_male', name: 'audio.voice.3' },
]
export const AUDIO_SPEEDS = ['0.8x', '1.0x', '1.25x', '1.5x']
export const AUDIO_DURATIONS = [5, 10, 15, 30, 60]

/** How a node speaks. */
export interface Speech {
	voice: Voice
	speed: string
	/** How long it is to take. Most vendors need as long as the text does. */
	durationSec: number
}

/** Agents name a voice by its id; whoever names one that we don't have hears the first. */
export function speechOf({ data = {} }: Pick<CanvasNode, 'data'>): Speech {
	return {
		voice: AUDIO_VOICES.find(({ label, id }) => data.voice === label || data.voice === id) ?? DEFAULT_VOICE,
		speed: textOf(data.speed) ?? '1.0x',
		durationSec: Number(data.audioDuration ?? data.durationSec ?? 15),
	}
}
