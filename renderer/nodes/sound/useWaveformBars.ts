import { useEffect, useMemo, useState } from 'react'
import { knownWaveformPeaks, loadWaveformPeaks } from './loadWaveformPeaks'
import { pseudoWaveform, resampleBars } from './waveform'

/** Decoded, a longer sound would fill the memory. */
const MAX_READ_SEC = 3600

/** The bars of a sound; until it is read, and when it can't be, others that belong to its address alone. */
export function useWaveformBars(url: string, durationSec: number): readonly number[] {
	const [peaks, setPeaks] = useState(() => knownWaveformPeaks(url))
	const isReadable = durationSec > 0 && durationSec <= MAX_READ_SEC
	useEffect(() => {
		setPeaks(knownWaveformPeaks(url))
		if (!isReadable || knownWaveformPeaks(url)) return
		let isShown = true
		void loadWaveformPeaks(url, () => isShown).then((loaded) => isShown && setPeaks(loaded))
		return () => {
			isShown = false
		}
	}, [url, isReadable])
	return useMemo(() => (peaks?.length ? resampleBars(peaks) : pseudoWaveform(url)), [peaks, url])
}
