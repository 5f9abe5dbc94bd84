/*
 * Builds background sounds from Web Audio nodes. `createAmbientVoice` picks the scene's builder,
 * which runs noise and oscillators into one output gain and wraps them as a voice. The caller
 * connects that output, starts the voice and later stops it. Audio sources can start only once, so
 * a stopped voice can't be reused.
 */
import { bufferSourceOf, chain, filterOf, gainOf, oscillatorOf, SILENT, shapedGain } from './graph'
import { makeNoiseBuffer, type NoiseKind } from './noise'

/**
 * The types below derive from this list, so a new synthesised scene doesn't compile until `voices`
 * has a builder for it.
 */
export const AMBIENT_SCENES = ['none', 'rain', 'rain_natural', 'lofi', 'space', 'library'] as const
export type AmbientScene = (typeof AMBIENT_SCENES)[number]
/** The background sounds that the page synthesises. `lofi` is an audio file. */
export type SynthesisedScene = Exclude<AmbientScene, 'none' | 'lofi'>

export interface AmbientVoice {
	output: AudioNode
	start(at: number): void
	stop(): void
}

const loopedNoise = (context: BaseAudioContext, kind: NoiseKind) =>
	bufferSourceOf(context, makeNoiseBuffer(context, kind), true)

function voiceOf(output: AudioNode, sources: AudioScheduledSourceNode[]): AmbientVoice {
	return {
		output,
		start(at) {
			for (const source of sources) source.start(at)
		},
		stop() {
			for (const source of sources) stopSource(source)
			output.disconnect()
		},
	}
}

/**
 * `stop` throws on a source that was never started. Catching that for each source lets the others
 * stop and the output be disconnected.
 */
function stopSource(source: AudioScheduledSourceNode): void {
	try {
		source.stop()
	} catch {
		// It never started.
	}
}

const voices: Record<SynthesisedScene, (context: BaseAudioContext) => AmbientVoice> = {
	rain(context) {
		const output = gainOf(context, 0.9)
		const noise = loopedNoise(context, 'brown')
		// One noise source feeds two parallel filters, whose results add up in `output`.
		chain(noise, filterOf(context, 'bandpass', 1000, 0.7), output)
		chain(noise, filterOf(context, 'lowpass', 600), output)
		return voiceOf(output, [noise])
	},

	rain_natural(context) {
		const output = gainOf(context, 0.85)
		const noise = loopedNoise(context, 'white')
		chain(noise, filterOf(context, 'bandpass', 1200, 0.5), output)
		chain(noise, filterOf(context, 'highpass', 3000), gainOf(context, 0.35), output)
		return voiceOf(output, [noise])
	},

	space(context) {
		const output = gainOf(context, 0.8)
		const drones = [55, 82.5].map((frequency) => oscillatorOf(context, 'sine', frequency))
		for (const drone of drones) drone.connect(output)
		const noise = loopedNoise(context, 'pink')
		const wind = filterOf(context, 'lowpass', 400, 0.5)
		chain(noise, wind, output)
		const sweep = oscillatorOf(context, 'sine', 0.07)
		// Moves the wind filter's cutoff: the sweep's range of -1 to 1 becomes -250 to 250 Hz
		// around 400, so it drifts between 150 and 650 Hz, once in about 14 seconds.
		chain(sweep, gainOf(context, 250)).connect(wind.frequency)
		// The sweep isn't heard itself, but it must be started and stopped with the others, or the
		// cutoff would stand still.
		return voiceOf(output, [...drones, noise, sweep])
	},

	library(context) {
		const output = gainOf(context, 0.6)
		const noise = loopedNoise(context, 'pink')
		chain(noise, filterOf(context, 'lowpass', 350), output)
		return withTicks(context, voiceOf(output, [noise]))
	},
}

export const createAmbientVoice = (context: BaseAudioContext, scene: SynthesisedScene): AmbientVoice =>
	voices[scene](context)

/** Adds a short tick every few seconds, as if something small were put down in the room. */
function withTicks(context: BaseAudioContext, room: AmbientVoice): AmbientVoice {
	// All ticks share this buffer, while each needs a new source node.
	const noise = makeNoiseBuffer(context, 'white', 0.08)
	let timer: ReturnType<typeof setTimeout>
	const scheduleTick = (leastMs: number, spreadMs: number) => {
		// The first tick comes 3 to 6 seconds after the start, later ones 4 to 12 seconds after
		// the one before.
		timer = setTimeout(tick, leastMs + Math.random() * spreadMs)
	}
	const tick = () => {
		const t = context.currentTime
		const source = bufferSourceOf(context, noise)
		const envelope = shapedGain(context, [
			[t, SILENT],
			[t + 0.005, 0.25],
			[t + 0.08, SILENT],
		])
		// Goes through the room's output, so ticks follow its volume and are cut off when it is
		// disconnected.
		chain(source, filterOf(context, 'highpass', 2000), envelope, room.output)
		source.start(t)
		source.stop(t + 0.09)
		scheduleTick(4000, 8000)
	}
	return {
		output: room.output,
		start(at) {
			room.start(at)
			scheduleTick(3000, 3000)
		},
		stop() {
			// Each tick schedules the next, so at most one timer is pending, and clearing it ends
			// the series.
			clearTimeout(timer)
			room.stop()
		},
	}
}
