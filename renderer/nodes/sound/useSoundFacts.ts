import { useEffect, useMemo, useState } from 'react'
import { useMissingFile } from '../bodies/MissingFile'
import { pseudoWaveform, resampleBars } from './peaks'
import { durationsSec, waveformPeaks } from './soundFacts'

/** Longer sounds aren't decoded, because they would fill the memory. Their waveform is made up. */
const MAX_DECODED_SEC = 3600

const knownFacts = (url: string) => ({ durationSec: durationsSec.known(url) ?? 0, peaks: waveformPeaks.known(url) })

interface SoundFacts {
	/** 0 until the length is known. */
	durationSec: number
	/** The heights of the waveform's bars. They are made up until the sound is read. */
	bars: readonly number[]
	/** Why the sound can't be played, if it can't. */
	missing: string | undefined
}

/** The length of a sound, and the bars of its waveform. */
export function useSoundFacts(url: string): SoundFacts {
	const [{ durationSec, peaks }, setFacts] = useState(() => knownFacts(url))
	const isThere = async () => (await durationsSec.load(url, () => true)) !== undefined
	const { why: missing, setMissing } = useMissingFile(url, isThere)
	const isMissing = missing !== undefined
	useEffect(() => {
		if (isMissing) return
		let isShown = true
		const show = () => isShown && setFacts(knownFacts(url))
		const read = async () => {
			const seconds = await durationsSec.load(url, () => isShown)
			show()
			if (seconds === undefined && isShown) setMissing()
			if (!seconds || seconds > MAX_DECODED_SEC) return
			await waveformPeaks.load(url, () => isShown)
			show()
		}
		if (waveformPeaks.known(url)) show()
		else void read()
		return () => {
			isShown = false
		}
	}, [url, isMissing, setMissing])
	return {
		durationSec,
		missing,
		bars: useMemo(() => (peaks?.length ? resampleBars(peaks) : pseudoWaveform(url)), [peaks, url]),
	}
}
