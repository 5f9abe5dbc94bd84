/*
 * Checks how lengths and waveforms are queued when a sound is slow, never answers or can't be
 * shown. Stubs stand in for the browser's classes, and fake timers run through the long waits.
 * Each test has addresses of its own, because facts that were read stay in the module.
 */
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { durationsSec, waveformPeaks } from './soundFacts'

test('a sound whose bucket never answers holds up the others for a moment only, and is known once it does', async () => {
	vi.useFakeTimers()
	const asked: Record<string, () => void> = {}
	class Sound {
		duration = 7
		onloadedmetadata = () => {}
		set src(url: string) {
			asked[url] = () => this.onloadedmetadata()
			// Answers at once, which works because the handler is set before `src`. Silent ones
			// wait until the test calls their entry in `asked`.
			if (!url.startsWith('silent')) asked[url]()
		}
	}
	vi.stubGlobal('Audio', Sound)
	const [silent, other] = ['silent', 'other'].map((url) => durationsSec.load(url, () => true))
	// The turn of 'silent' ends after 5 seconds, so 'other' is read well within this minute.
	await vi.advanceTimersByTimeAsync(60_000)
	expect(durationsSec.known('other')).toBe(7)
	expect(await other).toBe(7)
	void durationsSec.load('silent too', () => true)
	// Comes from the stored facts, so it doesn't queue behind the sound that is stuck.
	expect(await durationsSec.load('other', () => true)).toBe(7)
	await vi.advanceTimersByTimeAsync(60_000)
	// The end of a turn doesn't cancel its read, so a late answer still resolves the first
	// promise.
	asked.silent!()
	expect(await silent).toBe(7)
	vi.useRealTimers()
	vi.unstubAllGlobals()
})

test('a silent film that this computer can’t show tells its length, too', async () => {
	answerPages({ video: { facts: () => ({ durationSec: 4, width: 1920, height: 1080, isHeard: false }) } })
	class Film {
		error = new Error('No supported track')
		onerror = () => {}
		set src(_: string) {
			queueMicrotask(() => this.onerror())
		}
	}
	vi.stubGlobal('Audio', Film)
	// Needs an asset address: with another one the error would be thrown, and the result would be
	// `undefined`.
	expect(await durationsSec.load('vellora-asset://asset/hevc.mp4', () => true)).toBe(4)
	vi.unstubAllGlobals()
})

test('long recordings are decoded one after another, however slow the computer is', async () => {
	vi.useFakeTimers()
	vi.stubGlobal('fetch', async () => new Response('sound'))
	let [atOnce, most] = [0, 0]
	class Decoder {
		async decodeAudioData() {
			most = Math.max(most, ++atOnce)
			// Longer than the 5 seconds of a turn, so the queue alone would let decodes overlap.
			// The limit of one in `decoding` keeps them apart.
			await new Promise((resolve) => setTimeout(resolve, 20_000))
			atOnce--
			return { getChannelData: () => new Float32Array([0, 0.5]) }
		}
	}
	vi.stubGlobal('OfflineAudioContext', Decoder)
	const outlines = ['one', 'two', 'three'].map((url) => waveformPeaks.load(url, () => true))
	// Just enough for three decodes of 20 seconds in a row.
	await vi.advanceTimersByTimeAsync(60_000)
	expect((await Promise.all(outlines)).map((peaks) => peaks?.at(-1))).toEqual([1, 1, 1])
	expect(most).toBe(1)
	vi.useRealTimers()
	vi.unstubAllGlobals()
})
