import { withTempDir } from '../../core/withTempDir'
import { resolveAssetFile } from '../assets/assetBytes'
import { assertMediaFile } from './assertMediaFile'
import { type ProbeResult, probeFile } from './ffprobe'
import { runFfmpeg } from './runFfmpeg'

export interface FilmFacts extends Pick<ProbeResult, 'durationSec' | 'width' | 'height'> {
	/** Many silent films have a track of silence. */
	isHeard: boolean
}

export const filmFacts = (assetUrl: string): Promise<FilmFacts> =>
	withTempDir('vellora-facts-', async (folder) => {
		const path = await assertMediaFile(await resolveAssetFile(assetUrl, folder))
		const { durationSec, width, height, hasAudio } = await probeFile(path)
		return { durationSec, width, height, isHeard: hasAudio && (await isHeard(path)) }
	})

/** Has ffmpeg print the first sound that is no silence: it reads no further. */
async function isHeard(path: string): Promise<boolean> {
	const firstSound = ['-af', 'silenceremove=start_periods=1:start_threshold=-60dB', '-frames:a', '1']
	const { stdout } = await runFfmpeg(['-i', path, '-map', '0:a:0', ...firstSound, '-ac', '1', '-f', 'u8', '-'])
	return stdout.length > 0
}
