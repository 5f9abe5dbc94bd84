import { fewAtOnce, isAssetUrl } from '#shared'
import { isViewMoving } from '../../canvas/view/drawnView'
import { ipcClient } from '../../core/ipcClient'
import { readableUrl } from '../../core/pageBridge'
import { downsamplePeaks } from './peaks'

/** What is known about sounds, by their URLs. It is kept until the page closes. */
interface Facts<Fact> {
	known(url: string): Fact | undefined
	/** Resolves to `undefined` if it takes longer than `patienceMs` to read the sound. The wait for its turn doesn't count. */
	load(url: string, isWanted: () => boolean, patienceMs?: number): Promise<Fact | undefined>
}

const after = (ms: number) => new Promise<undefined>((resolve) => setTimeout(resolve, ms))

/** After this time, the next sound is read even if the one before isn't ready. */
const LONGEST_TURN_MS = 5000

/**
 * Reads one sound after another, and keeps what it has read. A sound that is no longer wanted when its turn comes is
 * skipped. If a sound can't be read, `load` resolves to `unreadable`.
 */
function readInTurn<Fact>(read: (url: string) => Promise<Fact>, unreadable?: Fact): Facts<Fact> {
	const facts = new Map<string, Fact>()
	let lastTurn: Promise<unknown> = Promise.resolve()
	return {
		known: (url) => facts.get(url),
		async load(url, isWanted, patienceMs) {
			if (facts.has(url)) return facts.get(url)
			const start = lastTurn
			const turn = start.then(async () => {
				if (!facts.has(url) && isWanted()) {
					const fact = await read(url).catch(() => unreadable)
					if (fact !== undefined) facts.set(url, fact)
				}
				return facts.get(url)
			})
			lastTurn = start.then(() => Promise.race([turn, after(LONGEST_TURN_MS)]))
			return patienceMs === undefined ? turn : start.then(() => Promise.race([turn, after(patienceMs)]))
		},
	}
}

/** The lengths of sounds and films. A length is 0 if it can't be told, and `undefined` while the file can't be read. */
export const durationsSec = readInTurn(async (url) => {
	const audio = new Audio()
	await new Promise((resolve) => {
		audio.onloadedmetadata = audio.onerror = resolve
		audio.preload = 'metadata'
		audio.src = url
	})
	if (audio.error) {
		if (!isAssetUrl(url)) throw new Error(audio.error.message)
		// ffmpeg also reads films that this computer can't show, such as silent ones in H.265.
		return (await ipcClient.video.facts.invoke({ assetUrl: url })).durationSec
	}
	return Number.isFinite(audio.duration) ? audio.duration : 0
})

const WAVEFORM_PEAK_COUNT = 800
/** The lowest sample rate that every browser takes. A waveform needs no more. */
const SAMPLE_RATE_HZ = 8000

/** A song has more than a million samples. The board would stutter if they were looked through while it moves. */
const REST_CHECK_MS = 500

/** Decodes one sound at a time. A song takes a hundred megabytes meanwhile, and a long recording ten times as much. */
const decoding = fewAtOnce(1)

/** The waveforms of sounds, with 1 for the loudest part. Empty if a sound can't be read. */
export const waveformPeaks = readInTurn<readonly number[]>(async (url) => {
	const response = await fetch(readableUrl(url))
	if (!response.ok) return []
	const file = await response.arrayBuffer()
	const peaks = await decoding(async () => {
		const sound = await new OfflineAudioContext(1, 1, SAMPLE_RATE_HZ).decodeAudioData(file)
		while (isViewMoving()) await after(REST_CHECK_MS)
		return downsamplePeaks(sound.getChannelData(0), WAVEFORM_PEAK_COUNT)
	})
	const loudest = Math.max(...peaks)
	return loudest > 0 ? peaks.map((peak) => peak / loudest) : peaks
}, [])
