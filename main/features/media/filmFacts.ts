import { withTempDir } from '../../core/withTempDir'
import { resolveAssetFile } from '../assets/assetBytes'
import { assertMediaFile } from './assertMediaFile'
import { type ProbeResult, probeFile } from './ffprobe'
import { runFfmpeg } from './runFfmpeg'

export interface FilmFacts extends Pick<ProbeResult, 'durationSec' | 'width' | 'height'> {
	/** `false` if the film has no sound track, or a silent one, as many films do. */
	isHeard: boolean
}

export const filmFacts = (assetUrl: string): Promise<FilmFacts> =>
	withTempDir('vellora-facts-', async (folder) => {
		const path = await assertMediaFile(await resolveAssetFile(assetUrl, folder))
		const { durationSec, width, height, hasAudio } = await probeFile(path)
		return { durationSec, width, height, isHeard: hasAudio && (await isHeard(path)) }
	})

/** Whether the film has any sound that isn't silence. ffmpeg stops at the first one, without reading the rest. */
async function isHeard(path: string): Promise<boolean> {
	const firstSound = ['-af', 'silenceremove=start_periods=1:start_threshold=-60dB', '-frames:a', '1']
	const { stdout } = await runFfmpeg(['-i', path, '-map', '0:a:0', ...firstSound, '-ac', '1', '-f', 'u8', '-'])
	return stdout.length > 0
}
