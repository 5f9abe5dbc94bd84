/*
 * Checks the peak and bar functions with small numbers, then that `waveformPeaks` decodes in turn
 * and skips what nobody wants. The last test stubs `fetch` and the audio context, and tells sounds
 * apart by size: a response has as many bytes as its address has characters.
 */
import { expect, test, vi } from 'vitest'
import { downsamplePeaks, pseudoWaveform, resampleBars, WAVE_BAR_COUNT } from './peaks'
import { waveformPeaks } from './soundFacts'

test.each([
	[[], 4, []],
	[[0.5, -1], 4, [0.5, 1]],
	// The last part gets the remaining samples.
	[[0.1, -0.2, 0, 0.1, 0, 0, -0.9], 3, [0.2, 0.1, 0.9]],
])('%j in %i parts peak at %j', (samples, count, peaks) => {
	// 0.1 isn't exact as a 32-bit float. The peaks equal plain decimals only because they are
	// rounded to seven places.
	expect(downsamplePeaks(Float32Array.from(samples), count)).toEqual(peaks)
})

test('bars show the loudest of their part, and silence too', () => {
	// The first bar covers indexes 0 and 1, whose 0.1 is raised to the floor of 0.12. The second
	// covers 2 to 4.
	expect(resampleBars([0, 0.1, 0.4, 0.3, 1], 2)).toEqual([0.12, 1])
	expect(resampleBars([0, 1], 4)).toEqual([0.12, 0.12, 1, 1])
})

test('a sound that can’t be read has bars of its own, always the same', () => {
	const bars = pseudoWaveform('vellora-asset://asset/a.mp3')
	expect(bars).toHaveLength(WAVE_BAR_COUNT)
	expect(bars.every((bar) => bar > 0 && bar <= 1)).toBe(true)
	expect(pseudoWaveform('vellora-asset://asset/a.mp3')).toEqual(bars)
	expect(pseudoWaveform('vellora-asset://asset/b.mp3')).not.toEqual(bars)
})

test('sounds are decoded one after another, each once, and only while somebody looks at them', async () => {
	let decoding = 0
	const decoded: number[] = []
	vi.stubGlobal('fetch', async (url: string) => new Response(new Uint8Array(url.length)))
	vi.stubGlobal(
		'OfflineAudioContext',
		class {
			async decodeAudioData({ byteLength }: ArrayBuffer) {
				// A second decode at the same time would make this 2. `load` catches that error,
				// so it would show in the results below.
				expect(++decoding).toBe(1)
				await new Promise((resolve) => setTimeout(resolve))
				decoding--
				decoded.push(byteLength)
				if (byteLength === 3) throw new Error('no sound')
				return { getChannelData: () => Float32Array.from([0.25, 0.5]) }
			}
		},
	)
	const load = (url: string, isWanted = true) => waveformPeaks.load(url, () => isWanted)
	expect(await Promise.all([load('a'), load('bb', false), load('a'), load('ccc')])).toEqual([
		[0.5, 1],
		undefined,
		[0.5, 1],
		[],
	])
	// One entry for the two loads of 'a', none for the unwanted 'bb', and 3 for 'ccc', which was
	// noted before it failed.
	expect(decoded).toEqual([1, 3])
	vi.unstubAllGlobals()
})
