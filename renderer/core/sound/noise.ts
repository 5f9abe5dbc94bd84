/**
 * Fills mono audio buffers with random samples. A table gives a maker for each kind, and the
 * makers of brown and pink noise return a generator with filter state of its own, so one buffer
 * does not continue another.
 */
export type NoiseKind = 'white' | 'brown' | 'pink'

const white = (): number => Math.random() * 2 - 1

function brown(): () => number {
	let value = 0
	return () => {
		// Dividing by 1.02 holds the value between -1 and 1: from 1, the largest step gives (1 +
		// 0.02) / 1.02 = 1.
		value = (value + 0.02 * white()) / 1.02
		return 3.5 * value
	}
}

/** White noise through several filters, whose sum falls by about 3 dB an octave. */
function pink(): () => number {
	const poles = [0.99886, 0.99332, 0.969, 0.8665, 0.55, -0.7616]
	const weights = [0.0555179, 0.0750759, 0.153852, 0.3104856, 0.5329522, -0.016838]
	const states = poles.map(() => 0)
	let delayed = 0
	return () => {
		const w = white()
		let sum = delayed + 0.5362 * w
		for (let i = 0; i < states.length; i++) {
			states[i] = poles[i]! * states[i]! + weights[i]! * w
			sum += states[i]!
		}
		delayed = 0.115926 * w
		return 0.11 * sum
	}
}

const makers: Record<NoiseKind, () => () => number> = { white: () => white, brown, pink }

export function makeNoiseBuffer(context: BaseAudioContext, kind: NoiseKind, seconds = 2): AudioBuffer {
	const length = Math.floor(context.sampleRate * seconds)
	const buffer = context.createBuffer(1, length, context.sampleRate)
	const next = makers[kind]()
	const samples = buffer.getChannelData(0)
	for (let i = 0; i < length; i++) samples[i] = next()
	return buffer
}
