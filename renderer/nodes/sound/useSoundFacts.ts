import { useEffect, useMemo, useState } from 'react'
import { durationsSec, waveformPeaks } from './soundFacts'
import { pseudoWaveform, resampleBars } from './waveform'

/** Decoded, a longer sound would fill the memory. */
const MAX_DECODED_SEC = 3600

const knownFacts = (url: string) => ({ durationSec: durationsSec.known(url) ?? 0, peaks: waveformPeaks.known(url) })

/** How long a sound takes, 0 until that is known, and the bars that show it: until it is read, some of its own. */
export function useSoundFacts(url: string): { durationSec: number; bars: readonly number[] } {
	const [{ durationSec, peaks }, setFacts] = useState(() => knownFacts(url))
	useEffect(() => {
		let isShown = true
		const show = () => isShown && setFacts(knownFacts(url))
		const read = async () => {
			const seconds = await durationsSec.load(url, () => isShown)
			show()
			if (!seconds || seconds > MAX_DECODED_SEC) return
			await waveformPeaks.load(url, () => isShown)
			show()
		}
		if (waveformPeaks.known(url)) show()
		else void read()
		return () => {
			isShown = false
		}
	}, [url])
	return { durationSec, bars: useMemo(() => (peaks?.length ? resampleBars(peaks) : pseudoWaveform(url)), [peaks, url]) }
}
