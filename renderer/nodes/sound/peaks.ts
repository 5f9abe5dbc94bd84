/** The number of bars that a waveform is drawn with. Peaks and bars are from 0 to 1. */
export const WAVE_BAR_COUNT = 56

/** The height of a bar for silence, which has to be visible as a part of the sound. */
const BAR_FLOOR = 0.12

/** The loudest sample of each of `count` parts. */
export function downsamplePeaks(samples: Float32Array, count: number): number[] {
	const parts = Math.max(0, Math.min(count, samples.length))
	const step = Math.floor(samples.length / parts)
	return Array.from({ length: parts }, (_, part) => {
		const end = part === parts - 1 ? samples.length : (part + 1) * step
		let peak = 0
		for (let index = part * step; index < end; index++) peak = Math.max(peak, Math.abs(samples[index]!))
		return Number(peak.toFixed(7))
	})
}

export const resampleBars = (peaks: readonly number[], count = WAVE_BAR_COUNT): number[] =>
	Array.from({ length: count }, (_, bar) => {
		const start = Math.floor((bar * peaks.length) / count)
		const end = Math.max(start + 1, Math.floor(((bar + 1) * peaks.length) / count))
		return Math.max(BAR_FLOOR, ...peaks.slice(start, end))
	})

/** Makes up the bars of a sound whose waveform isn't known. The same `seed` always gives the same bars. */
export function pseudoWaveform(seed: string, count = WAVE_BAR_COUNT): number[] {
	const hash = textHash(seed || 'audio')
	const phase = (unit: number) => ((Math.floor(hash / unit) % 256) / 255) * 2 * Math.PI
	const [a, b, c] = [phase(1), phase(256), phase(65_536)]
	return Array.from({ length: count }, (_, bar) => {
		const x = bar / count
		const wave = 0.5 + 0.3 * Math.sin(22 * x + a) + 0.18 * Math.sin(7 * x + b) + 0.12 * Math.sin(41 * x + c)
		const envelope = Math.sqrt(Math.sin(Math.PI * x))
		return Math.min(1, Math.max(BAR_FLOOR, wave)) * (0.55 + 0.45 * envelope)
	})
}

function textHash(text: string): number {
	let hash = 0
	for (let index = 0; index < text.length; index++) hash = (hash * 31 + text.charCodeAt(index)) % 1_000_000_007
	return hash
}
