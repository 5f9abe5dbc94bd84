import { readableUrl } from '../../app/pageBridge'
import { downsamplePeaks } from './waveform'

const WAVEFORM_PEAK_COUNT = 800
/** As low as every browser takes it: an outline needs no more. */
const SAMPLE_RATE_HZ = 8000

/** By address, of every sound that was read since the page opened; one that can't be read has none. */
const known = new Map<string, readonly number[]>()
let lastTurn: Promise<unknown> = Promise.resolve()

export const knownWaveformPeaks = (url: string): readonly number[] | undefined => known.get(url)

/**
 * The outline of a sound, 1 where it is loudest. While it is decoded a song takes a hundred megabytes, so one waits for
 * the other. Whoever is gone when their turn comes gets nothing.
 */
export function loadWaveformPeaks(url: string, isWanted: () => boolean): Promise<readonly number[] | undefined> {
	const turn = lastTurn.then(async () => {
		if (!known.has(url) && isWanted()) known.set(url, await readPeaks(url).catch(() => []))
		return known.get(url)
	})
	lastTurn = turn
	return turn
}

async function readPeaks(url: string): Promise<number[]> {
	const response = await fetch(readableUrl(url))
	if (!response.ok) return []
	const decoder = new OfflineAudioContext(1, 1, SAMPLE_RATE_HZ)
	const sound = await decoder.decodeAudioData(await response.arrayBuffer())
	const peaks = downsamplePeaks(sound.getChannelData(0), WAVEFORM_PEAK_COUNT)
	const loudest = Math.max(...peaks)
	return loudest > 0 ? peaks.map((peak) => peak / loudest) : peaks
}
