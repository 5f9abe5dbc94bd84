/*
 * Holds the argument fields and the file handling that video tools share. An asset URL is resolved
 * to a file, which must pass as media before a task gets it.
 */
import * as z from 'zod'
import { withTempDir } from '../../../../core/withTempDir'
import { resolveAssetFile } from '../../../assets/assetBytes'
import { assertMediaFile } from '../../../media/assertMediaFile'
import { type ProbeResult, probeFile } from '../../../media/ffprobe'

/**
 * The complaint serves both for a value that is no text and for one that is empty after trimming,
 * so " " is refused like a missing URL. Tools get the trimmed text.
 */
const required = (complaint: string, description: string) =>
	z.string(complaint).trim().min(1, complaint).describe(description)

export const assetUrlField = required(
	'assetUrl is required (a canvas asset URL)',
	'The asset URL of a clip, from read_canvas or list_assets.',
)
export const audioUrlField = required(
	'audioUrl is required (the track to mix in)',
	'The asset URL of the sound to mix in.',
)

/** Gives the clip as a file, for as long as the task takes. */
export const withClip = <Result>(
	assetUrl: string,
	prefix: string,
	task: (clip: string, folder: string) => Promise<Result>,
): Promise<Result> =>
	withTempDir(prefix, async (folder) => task(await assertMediaFile(await resolveAssetFile(assetUrl, folder)), folder))

export const probeAsset = (assetUrl: string, signal: AbortSignal): Promise<ProbeResult> =>
	withClip(assetUrl, 'vellora-probe-', (clip) => probeFile(clip, signal))
