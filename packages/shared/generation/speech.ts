import type { CanvasNode } from '../canvas/board'
import { textOf } from '../canvas/nodeFields'

/** The voices for speech. Nodes store the `label`, vendors get the `id`. The first voice is the default. */
export const SPEECH_VOICES = [
	{ label: 'male-warm', id: 'male-qn-qingse' },
	{ label: 'female-soft', id: 'female-shaonv' },
	{ label: 'narrator', id: 'presenter_male' },
] as const
type SpeechVoice = (typeof SPEECH_VOICES)[number]

/** Finds a voice by its label, or by its id, which agents use. An unknown voice becomes the first one. */
export const speechVoice = (voice: unknown): SpeechVoice =>
	SPEECH_VOICES.find(({ label, id }) => voice === label || voice === id) ?? SPEECH_VOICES[0]

/** The speeds that vendors support. 1 is the voice's usual speed. */
const SPEEDS = { min: 0.5, max: 2 }

/** Reads a speed such as "1.25x". `undefined` if the value isn't a speed. */
export function speechSpeed(speed: unknown): number | undefined {
	const factor = Number.parseFloat(String(speed))
	return factor ? Math.min(SPEEDS.max, Math.max(SPEEDS.min, factor)) : undefined
}

/**
 * The speech settings of a node. The vendors that come with the app ignore `durationSec`, because speech takes as long
 * as its text.
 */
export const speechSettings = ({ data = {} }: Pick<CanvasNode, 'data'>) => ({
	voice: speechVoice(data.voice),
	speed: textOf(data.speed) ?? '1.0x',
	durationSec: Number(data.audioDuration ?? data.durationSec ?? 15),
})
