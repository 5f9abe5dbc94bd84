/*
 * Turns a video operation into the arguments for ffmpeg and lets `makeMedia` make the new asset
 * with them. The source URLs are first resolved to checked files, which are probed where the
 * arguments depend on their facts. An operation with impossible values therefore fails before its
 * arguments reach ffmpeg.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { resolveAssetFile } from '../assets/assetBytes'
import { assertMediaFile } from './assertMediaFile'
import { type MediaFacts, probeMedia } from './ffprobe'
import { inGroups } from './inGroups'
import { type MediaResult, makeMedia } from './makeMedia'
import { markSpeech } from './soundtrackArgs'
import {
	buildAudioSplitArgs,
	buildConcatArgs,
	buildCropArgs,
	buildMixAudioArgs,
	buildSubtitleOverlayArgs,
	buildTrimArgs,
	type VideoOp,
} from './videoOpArgs'

/** Makes a new asset of one or more others, which stay as they are. */
export const runVideoOp = (op: VideoOp, signal?: AbortSignal): Promise<MediaResult> =>
	makeMedia(
		{
			mediaType: op.op === 'audio_split' ? 'audio' : 'video',
			prefix: 'vellora-videoop-',
			argsFor: (output, folder) => videoOpArgs(op, output, folder, signal),
		},
		signal,
	)

/**
 * There is no default case, so the compiler complains if an operation is added to `VideoOp` but
 * not here.
 */
async function videoOpArgs(op: VideoOp, output: string, folder: string, signal?: AbortSignal): Promise<string[]> {
	const fileOf = async (url: string) => assertMediaFile(await resolveAssetFile(url, folder))
	const probe = (path: string): Promise<MediaFacts> => probeMedia(path, signal)
	switch (op.op) {
		case 'trim': {
			const clip = await fileOf(op.assetUrl)
			return buildTrimArgs(clip, output, op, await probe(clip))
		}
		case 'crop':
			return buildCropArgs(await fileOf(op.assetUrl), output, op)
		case 'audio_split':
			return buildAudioSplitArgs(await fileOf(op.assetUrl), output)
		case 'concat': {
			// `clips` and `facts` have to stay in the order of play, because they are matched by
			// position and the first one sets the size and frame rate.
			const clips = await inGroups(op.assetUrls, 4, fileOf)
			const facts = await inGroups(clips, 4, probe)
			const isSpoken = facts.some((clip) => clip.isSpoken)
			// One spoken clip is enough to mark the whole film. The mark goes in before the last
			// argument, which has to be the output path.
			return markSpeech(buildConcatArgs(clips, output, facts), isSpoken)
		}
		case 'overlay_subtitle': {
			const subtitles = join(folder, 'subs.srt')
			await writeFile(subtitles, op.subtitleText)
			return buildSubtitleOverlayArgs(await fileOf(op.assetUrl), output, subtitles)
		}
		case 'mix_audio': {
			const clip = await fileOf(op.assetUrl)
			// The film has to come first: the filter takes input 0 as the film and input 1 as the
			// added sound.
			const sounds = [clip, await fileOf(op.audioUrl)] as [string, string]
			return buildMixAudioArgs(sounds, output, { volume: op.volume, clip: await probe(clip) })
		}
	}
}
