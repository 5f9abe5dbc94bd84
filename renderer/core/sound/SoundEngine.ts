import { type AmbientScene, type AmbientVoice, createAmbientVoice } from './ambientVoices'
import { closeAudioContext, getAudioContext } from './audioContext'
import { effects, type SoundEffect } from './effects'
import { gainOf, SILENT } from './graph'

const AMBIENT_FADE_MS = 400
/** A little longer than the old background sound takes to fade out. */
const SWAP_DELAY_MS = 420
const AMBIENT_GAIN_SCALE = 0.5

interface Graph {
	context: AudioContext
	/** Effects connect here. */
	master: GainNode
	/** Background sounds, such as rain, connect here. This node is connected to `master`. */
	ambient: GainNode
}

const clampVolume = (volume: number): number => Math.min(100, Math.max(0, volume))

/** Runs what needs sound; a machine without sound stays silent. */
function whenAudible(work: () => void): void {
	try {
		work()
	} catch {
		// No audio, or a name that is no effect.
	}
}

export class SoundEngine {
	volume = 60
	ambientVolume = 50
	currentAmbient: AmbientScene = 'none'
	private graph: Graph | undefined
	private voice: AmbientVoice | undefined
	private lofi: { element: HTMLAudioElement; node: MediaElementAudioSourceNode } | undefined
	private swapTimer: ReturnType<typeof setTimeout> | undefined

	/** Call this after a click or a key press. Until then, browsers keep a page silent. */
	resume(): void {
		whenAudible(() => {
			const context = getAudioContext()
			if (context.state === 'suspended') context.resume().catch(() => {})
		})
	}

	setVolume(volume: number): void {
		this.volume = clampVolume(volume)
		if (this.graph) this.graph.master.gain.value = this.volume / 100
	}

	setAmbientVolume(volume: number): void {
		this.ambientVolume = clampVolume(volume)
		if (this.graph && this.currentAmbient !== 'none') this.fadeAmbient(this.graph, this.ambientLevel, 0.1)
	}

	playSfx(effect: SoundEffect): void {
		whenAudible(() => {
			const { context, master } = this.ensureGraph()
			effects[effect](context, master, context.currentTime)
		})
	}

	/** Fades from one scene to the next; of several quick changes only the last one is heard. */
	setAmbient(scene: AmbientScene): void {
		if (scene === this.currentAmbient) return
		this.currentAmbient = scene
		whenAudible(() => {
			this.fadeAmbient(this.ensureGraph(), SILENT, AMBIENT_FADE_MS / 1000)
			clearTimeout(this.swapTimer)
			this.swapTimer = setTimeout(() => whenAudible(() => this.swapVoice(scene)), SWAP_DELAY_MS)
		})
	}

	dispose(): void {
		clearTimeout(this.swapTimer)
		this.stopVoice()
		closeAudioContext()
		this.graph = undefined
		this.lofi = undefined
		this.currentAmbient = 'none'
	}

	private get ambientLevel(): number {
		return (this.ambientVolume / 100) * AMBIENT_GAIN_SCALE
	}

	private ensureGraph(): Graph {
		if (!this.graph) {
			const context = getAudioContext()
			const master = gainOf(context, this.volume / 100)
			const ambient = gainOf(context, 0)
			ambient.connect(master).connect(context.destination)
			this.graph = { context, master, ambient }
		}
		return this.graph
	}

	private fadeAmbient({ context, ambient: { gain } }: Graph, level: number, seconds: number, from = gain.value): void {
		const now = context.currentTime
		gain.cancelScheduledValues(now)
		gain.setValueAtTime(Math.max(SILENT, from), now)
		gain.linearRampToValueAtTime(level, now + seconds)
	}

	private swapVoice(scene: AmbientScene): void {
		this.stopVoice()
		if (scene === 'none') return
		const graph = this.ensureGraph()
		if (scene === 'lofi') this.playLofi(graph)
		else {
			this.voice = createAmbientVoice(graph.context, scene)
			this.voice.output.connect(graph.ambient)
			this.voice.start(graph.context.currentTime)
		}
		this.fadeAmbient(graph, Math.max(SILENT, this.ambientLevel), AMBIENT_FADE_MS / 1000, SILENT)
	}

	private stopVoice(): void {
		this.voice?.stop()
		this.voice = undefined
		this.lofi?.element.pause()
	}

	private playLofi({ context, ambient }: Graph): void {
		if (!this.lofi) {
			const element = new Audio('/sounds/lofi-loop.mp3')
			element.loop = true
			element.preload = 'auto'
			this.lofi = { element, node: context.createMediaElementSource(element) }
			this.lofi.node.connect(ambient)
		}
		this.lofi.element.play().catch(() => {})
	}
}

export const soundEngine = new SoundEngine()
