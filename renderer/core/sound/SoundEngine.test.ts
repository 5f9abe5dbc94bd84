/*
 * Runs the sound engine against a fake audio context and fake timers. The context's clock is
 * derived from the faked `Date.now()`, so advancing the timers also advances the audio time.
 * Linear ramps, starts and stops go into one static log with their times, and the tests compare
 * its entries. Disposing of the engine after each test also drops the shared context, so the next
 * test builds a new one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SoundEngine } from './SoundEngine'

/** Replaces the browser's AudioContext. `log` lists all changes to the audio nodes. */
class FakeContext {
	static log: string[] = []
	sampleRate = 100
	destination = {}
	get currentTime() {
		return Date.now() / 1000
	}
	private node(kind: string) {
		const log = (entry: string) => FakeContext.log.push(`${this.currentTime.toFixed(2)} ${kind} ${entry}`)
		const param = {
			value: 1,
			cancelScheduledValues: () => {},
			setValueAtTime: (value: number) => {
				param.value = value
			},
			// The value jumps to its target at once, so `gain.value` read during a fade gives the
			// final level, not one in between.
			linearRampToValueAtTime: (value: number, at: number) => {
				log(`to ${value} at ${at.toFixed(2)}`)
				param.value = value
			},
			exponentialRampToValueAtTime: () => {},
		}
		// Returns the next node as the real `connect` does, because `chain` and the engine build
		// on that result.
		const connect = (next: unknown) => next
		const node = { gain: param, frequency: param, Q: param, connect, disconnect() {} }
		return { ...node, start: () => log('start'), stop: () => log('stop') }
	}
	createGain = () => this.node('gain')
	createBiquadFilter = () => this.node('filter')
	createBufferSource = () => this.node('noise')
	createOscillator = () => this.node('tone')
	createBuffer = (_channels: number, length: number) => ({ getChannelData: () => new Float32Array(length) })
	close = async () => {}
}

let engine: SoundEngine
beforeEach(() => {
	vi.useFakeTimers({ now: 0 })
	vi.stubGlobal('AudioContext', FakeContext)
	FakeContext.log = []
	engine = new SoundEngine()
})
afterEach(() => {
	engine.dispose()
	vi.useRealTimers()
	vi.unstubAllGlobals()
})

test('of several quick changes only the last scene sounds, after the fade; none ends it', () => {
	engine.setAmbient('library')
	vi.advanceTimersByTime(200)
	engine.setAmbient('rain')
	engine.setAmbient('rain')
	// The second change, at 200 ms, restarted the 420 ms delay, so the swap is due at 620 ms. This
	// stops at 619 ms, when only the two fades may be in the log.
	vi.advanceTimersByTime(419)
	expect(FakeContext.log).toEqual(['0.00 gain to 0.0001 at 0.40', '0.20 gain to 0.0001 at 0.60'])
	vi.advanceTimersByTime(1)
	// The level is the default ambient volume of 50, so 50 / 100 * 0.5 = 0.25.
	expect(FakeContext.log.slice(2)).toEqual(['0.62 noise start', '0.62 gain to 0.25 at 1.02'])
	engine.setAmbient('none')
	vi.advanceTimersByTime(10_000)
	expect(FakeContext.log.slice(4)).toEqual(['0.62 gain to 0.0001 at 1.02', '1.04 noise stop'])
})

test('volumes stay within 0 and 100; without a scene the ambient one is only kept', () => {
	engine.setVolume(150)
	// Builds the audio graph, so that the empty log below is due to the missing scene and not to a
	// missing graph.
	engine.playSfx('click')
	FakeContext.log = []
	engine.setAmbientVolume(-3)
	engine.setAmbientVolume(80)
	expect([engine.volume, engine.ambientVolume, FakeContext.log]).toEqual([100, 80, []])
	engine.setAmbient('space')
	vi.advanceTimersByTime(420)
	expect(FakeContext.log.at(-1)).toBe('0.42 gain to 0.4 at 0.82')
})

test('a machine without sound, or an unknown effect, raises nothing', () => {
	engine.playSfx('boom' as 'click')
	// Drops the graph that the first call built. With it, `playSfx` would never ask for an audio
	// context again.
	engine.dispose()
	vi.stubGlobal('AudioContext', undefined)
	engine.resume()
	engine.playSfx('click')
	engine.setAmbient('rain')
	// `setAmbient` fails while building the graph, before it sets its swap timer.
	expect(vi.getTimerCount()).toBe(0)
})
