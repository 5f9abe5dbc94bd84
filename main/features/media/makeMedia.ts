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
	/** The same one, as jobs with several results have it. */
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
	/** What the name of the folder for the work begins with. */
	prefix: string
	/** Gives ffmpeg's arguments; other files may lie in the folder. */
	argsFor(outputPath: string, folder: string): Promise<string[]>
	onSeconds?: OnSeconds
}

/** Has ffmpeg make one file, which becomes an asset only when it is whole. */
export const makeMedia = (
	{ mediaType, prefix, argsFor, onSeconds }: MediaOrder,
	signal?: AbortSignal,
): Promise<MediaResult> =>
	withTempDir(prefix, async (folder) => {
		// Without it no input can be read either, but that is no fault of theirs.
		await findFfmpeg()
		const { name, mimeType, stream } = OUTPUTS[mediaType]
		const output = join(folder, name)
		await runFfmpeg(await argsFor(output, folder), signal, onSeconds)
		// A cut past the end of a clip leaves an empty file, and ffmpeg is content.
		const made = await probeMedia(output, signal)
		if (!made[stream]) throw new Failure(reason('nothingMade'))
		const { fileId, assetUrl, path } = await moveIntoAssets(output, mimeType, signal)
		return { fileId, fileIds: [fileId], mediaType, assetUrl, path }
	})
