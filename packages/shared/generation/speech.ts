import type { CanvasNode } from '../canvas/board'
import { textOf } from '../canvas/nodeFields'

/** The voices of spoken texts: as nodes name them, and as vendors know them. The first one is the usual one. */
export const SPEECH_VOICES = [
	{ label: 'male-warm', id: 'male-qn-qingse' },
	{ label: 'female-soft', id: 'female-shaonv' },
	{ label: 'narrator', id: 'presenter_male' },
] as const
type SpeechVoice = (typeof SPEECH_VOICES)[number]

/** Agents name a voice by its id; whoever names one that we don't have hears the first. */
export const speechVoice = (voice: unknown): SpeechVoice =>
	SPEECH_VOICES.find(({ label, id }) => voice === label || voice === id) ?? SPEECH_VOICES[0]

/** What vendors can do, as a factor of the voice's own speed. */
const SPEEDS = { min: 0.5, max: 2 }

/** Of "1.25x"; nothing where it names no speed. */
export function speechSpeed(speed: unknown): number | undefined {
	const factor = Number.parseFloat(String(speed))
	return factor ? Math.min(SPEEDS.max, Math.max(SPEEDS.min, factor)) : undefined
}

/** How a node speaks. Most vendors need as long as the text does, whatever is wanted. */
export const speechSettings = ({ data = {} }: Pick<CanvasNode, 'data'>) => ({
	voice: speechVoice(data.voice),
	speed: textOf(data.speed) ?? '1.0x',
	durationSec: Number(data.audioDuration ?? data.durationSec ?? 15),
})
