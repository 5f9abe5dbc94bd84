/*
 * Synthesises the short sounds of the interface. Each builder makes new sources, shapes them with
 * gain envelopes and in some cases filters, and schedules their start and stop in advance. Nothing
 * is shared between calls, so effects may overlap. Pass the context's current time as `t`, because
 * `envelopeGain` reads the clock itself while the other envelopes count from `t`.
 */
import { bufferSourceOf, chain, envelopeGain, filterOf, gainOf, oscillatorOf, SILENT, shapedGain } from './graph'
import { makeNoiseBuffer } from './noise'

export const SOUND_EFFECTS = ['click', 'connect', 'delete', 'drop', 'generate', 'success', 'error'] as const
export type SoundEffect = (typeof SOUND_EFFECTS)[number]

/** Plays the effect once, from time `t` on. Creates new audio nodes for it, which the browser removes at the end. */
type EffectBuilder = (context: BaseAudioContext, output: AudioNode, t: number) => void

/**
 * The order matters: `stop` throws on a source that has no start yet.
 */
function play(source: AudioScheduledSourceNode, startAt: number, stopAt: number): void {
	source.start(startAt)
	source.stop(stopAt)
}

export const effects: Record<SoundEffect, EffectBuilder> = {
	click(context, output, t) {
		const tone = oscillatorOf(context, 'triangle', 660)
		// Peaks after 2 ms and is silent again at 32 ms, before the tone stops at 50 ms, so the
		// stop itself isn't heard.
		chain(tone, envelopeGain(context, 0.18, 2, 30), output)
		play(tone, t, t + 0.05)
	},

	connect(context, output, t) {
		const first = oscillatorOf(context, 'sine', 523.25)
		const second = oscillatorOf(context, 'sine', 783.99)
		chain(
			first,
			shapedGain(context, [
				[t, SILENT],
				[t + 0.01, 0.2],
				[t + 0.07, SILENT],
			]),
			output,
		)
		// The second tone sets in at 60 ms, while the first fades out until 70 ms, so the two join
		// without a gap.
		chain(
			second,
			shapedGain(context, [
				[t + 0.06, SILENT],
				[t + 0.07, 0.2],
				[t + 0.2, SILENT],
			]),
			output,
		)
		play(first, t, t + 0.08)
		play(second, t + 0.06, t + 0.22)
	},

	delete(context, output, t) {
		const tone = oscillatorOf(context, 'sawtooth', 440)
		// Fixes where the glide begins. From here the pitch falls two octaves, from 440 to 110 Hz,
		// within 120 ms.
		tone.frequency.setValueAtTime(440, t)
		tone.frequency.exponentialRampToValueAtTime(110, t + 0.12)
		chain(
			tone,
			filterOf(context, 'lowpass', 1000),
			shapedGain(context, [
				[t, 0.18],
				[t + 0.13, 0.001],
			]),
			output,
		)
		play(tone, t, t + 0.15)
	},

	drop(context, output, t) {
		const thud = oscillatorOf(context, 'sine', 180)
		const burst = bufferSourceOf(context, makeNoiseBuffer(context, 'white', 0.05))
		chain(
			thud,
			shapedGain(context, [
				[t, 0.22],
				[t + 0.09, 0.001],
			]),
			output,
		)
		// The muffled noise is gone after 20 ms, so it only colours the start of the thud.
		chain(
			burst,
			filterOf(context, 'lowpass', 400),
			shapedGain(context, [
				[t, 0.15],
				[t + 0.02, 0.001],
			]),
			output,
		)
		play(thud, t, t + 0.12)
		play(burst, t, t + 0.05)
	},

	generate(context, output, t) {
		const echo = makeEcho(context, output, t)
		for (const [k, frequency] of [659.25, 880, 1174.66].entries()) {
			// The notes start at 0, 60 and 120 ms and last 120 ms each, so each new one overlaps
			// the one before.
			const at = t + 0.06 * k
			const tone = oscillatorOf(context, 'triangle', frequency)
			const envelope = shapedGain(context, [
				[at, SILENT],
				[at + 0.01, 0.2],
				[at + 0.12, SILENT],
			])
			chain(tone, envelope, output)
			// The note is heard directly through `output` and again through the echo that all
			// three notes share.
			envelope.connect(echo)
			play(tone, at, at + 0.14)
		}
	},

	success(context, output, t) {
		const first = oscillatorOf(context, 'sine', 523.25)
		const second = oscillatorOf(context, 'sine', 659.25)
		chain(first, envelopeGain(context, 0.18, 5, 90), output)
		chain(
			second,
			shapedGain(context, [
				[t + 0.08, SILENT],
				[t + 0.09, 0.18],
				[t + 0.22, SILENT],
			]),
			output,
		)
		play(first, t, t + 0.1)
		play(second, t + 0.08, t + 0.24)
	},

	error(context, output, t) {
		const tone = oscillatorOf(context, 'sawtooth', 150)
		const tremolo = gainOf(context, 0.5)
		const wobble = oscillatorOf(context, 'sine', 4)
		// The second point repeats the level to hold it. Without it, the fade would stretch over
		// the whole 220 ms instead of the last 20.
		const envelope = shapedGain(context, [
			[t, 0.2],
			[t + 0.2, 0.2],
			[t + 0.22, 0.001],
		])
		chain(tone, filterOf(context, 'lowpass', 600), tremolo, envelope, output)
		// Adds -0.4 to 0.4 to the tremolo's gain of 0.5, so the loudness swings between 0.1 and
		// 0.9. At 4 Hz the effect ends before one full swing.
		chain(wobble, gainOf(context, 0.4)).connect(tremolo.gain)
		play(tone, t, t + 0.22)
		play(wobble, t, t + 0.22)
	},
}

/** A delay that feeds back into itself. */
function makeEcho(context: BaseAudioContext, output: AudioNode, t: number): AudioNode {
	const delay = context.createDelay()
	delay.delayTime.value = 0.09
	const feedback = gainOf(context, 0.25)
	// Each round takes 90 ms and keeps a quarter of the level: a note returns at 90 ms in full, at
	// 180 ms with 0.25 and at 270 ms with 0.0625.
	chain(delay, feedback, delay)
	delay.connect(output)
	// A loop of audio nodes runs for ever, so the end of this silent source disconnects it once the echo has died away.
	const end = context.createConstantSource()
	// The default offset is 1, which would feed a constant signal into the loop.
	end.offset.value = 0
	end.connect(delay)
	end.onended = () => feedback.disconnect()
	// The last note of `generate` stops at 260 ms, which leaves the echo more than a second to
	// fade.
	play(end, t, t + 1.5)
	return delay
}
