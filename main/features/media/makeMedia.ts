import { join } from 'node:path'
import { Failure, reason } from '#shared'
import { withTempDir } from '../../core/withTempDir'
import { moveIntoAssets } from '../assets/storeAsset'
import { findFfmpeg } from './ffmpegAvailability'
import { probeMedia } from './ffprobe'
import { type OnSeconds, runFfmpeg } from './runFfmpeg'

export type MediaType = 'image' | 'video' | 'audio'

/** A new asset that ffmpeg has made. */
export interface MediaResult {
	fileId: string
	/** Holds only `fileId`. Jobs with several results have this field too. */
	fileIds: string[]
	mediaType: MediaType
	assetUrl: string
	path: string
}

const OUTPUTS = {
	image: { name: 'out.jpg', mimeType: 'image/jpeg', stream: 'hasVideo' },
	video: { name: 'out.mp4', mimeType: 'video/mp4', stream: 'hasVideo' },
	audio: { name: 'out.mp3', mimeType: 'audio/mpeg', stream: 'hasAudio' },
} as const

export interface MediaOrder {
	mediaType: MediaType
	/** How the name of the temporary folder begins. */
	prefix: string
	/** Returns ffmpeg's arguments. `folder` is the temporary folder, for further files. */
	argsFor(outputPath: string, folder: string): Promise<string[]>
	onSeconds?: OnSeconds
}

/** Makes one file with ffmpeg. The file only becomes an asset when it is complete. */
export const makeMedia = (
	{ mediaType, prefix, argsFor, onSeconds }: MediaOrder,
	signal?: AbortSignal,
): Promise<MediaResult> =>
	withTempDir(prefix, async (folder) => {
		// Checked first, because without ffmpeg every input would be reported as unreadable.
		await findFfmpeg()
		const { name, mimeType, stream } = OUTPUTS[mediaType]
		const output = join(folder, name)
		await runFfmpeg(await argsFor(output, folder), signal, onSeconds)
		// ffmpeg reports no error for a cut past the end of a clip, but the file is empty then.
		const made = await probeMedia(output, signal)
		if (!made[stream]) throw new Failure(reason('nothingMade'))
		const { fileId, assetUrl, path } = await moveIntoAssets(output, mimeType, signal)
		return { fileId, fileIds: [fileId], mediaType, assetUrl, path }
	})
