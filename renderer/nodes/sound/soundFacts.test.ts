import { expect, test, vi } from 'vitest'
import { durationsSec } from './soundFacts'

test('a sound whose bucket never answers holds up the others for a moment only, and is known once it does', async () => {
	vi.useFakeTimers()
	const asked: Record<string, () => void> = {}
	class Sound {
		duration = 7
		onloadedmetadata = () => {}
		set src(url: string) {
			asked[url] = () => this.onloadedmetadata()
			if (url !== 'silent') asked[url]()
		}
	}
	vi.stubGlobal('Audio', Sound)
	const [silent, other] = ['silent', 'other'].map((url) => durationsSec.load(url, () => true))
	await vi.advanceTimersByTimeAsync(60_000)
	expect(durationsSec.known('other')).toBe(7)
	expect(await other).toBe(7)
	asked.silent!()
	expect(await silent).toBe(7)
	vi.useRealTimers()
	vi.unstubAllGlobals()
})
