import {
	imageAdapterFor,
	lipsyncAdapterFor,
	musicAdapterFor,
	repeatSingles,
	speechAdapterFor,
	videoAdapterFor,
	wrapImageAsAsync,
} from '#ai'
import { TASK_BY_JOB_TYPE } from '#shared'
import { signGenerationRefs } from '../../assets/generationRefs'
import { lendFile } from '../../assets/pictureForVendor'
import { filledText, numberOf } from '../jobInput'
import { buildImageRequest } from './buildImageRequest'
import { buildVideoRequest } from './buildVideoRequest'
import type { JobProcessor } from './jobProcessor'
import { makeRouteProcessor } from './routeProcessor'
import { threeDProcessor } from './threeDProcessor'

const builtinProcessors = new Map<string, JobProcessor>([
	[
		'image_gen',
		makeRouteProcessor(
			TASK_BY_JOB_TYPE.image_gen,
			(context, modelId) => wrapImageAsAsync(repeatSingles(imageAdapterFor(context, modelId))),
			buildImageRequest,
		),
	],
	['video_gen', makeRouteProcessor(TASK_BY_JOB_TYPE.video_gen, videoAdapterFor, (input) => buildVideoRequest(input))],
	[
		'audio_gen',
		makeRouteProcessor('text-to-speech', speechAdapterFor, async ({ prompt, voice, speed, durationSec }) => ({
			prompt: String(prompt ?? ''),
			voice: filledText(voice),
			speed: numberOf(speed),
			durationSec: numberOf(durationSec),
		})),
	],
	[
		'music_gen',
		makeRouteProcessor('text-to-music', musicAdapterFor, async ({ prompt, durationSec }) => ({
			prompt: String(prompt ?? ''),
			durationSec: numberOf(durationSec),
		})),
	],
	['threed_gen', threeDProcessor],
	[
		'lipsync_gen',
		makeRouteProcessor('lipsync', lipsyncAdapterFor, async (input) => {
			const [refMedia, audio] = [await lendFile(String(input.refMedia ?? '')), String(input.audio ?? '')]
			// Vendors download both files, so they get public URLs. A file without one is sent with its local address, which
			// a plugin may be able to read.
			const [face = refMedia, voice = audio] = await signGenerationRefs([refMedia, audio])
			return { refMedia: face, audio: voice }
		}),
	],
])

/** The job types that go to a vendor; plugins add theirs at run time. */
export const JOB_PROCESSORS = new Map(builtinProcessors)

export const isPluginJobType = (jobType: string): boolean =>
	JOB_PROCESSORS.has(jobType) && !builtinProcessors.has(jobType)

export const registerJobProcessor = (jobType: string, processor: JobProcessor): void =>
	void JOB_PROCESSORS.set(jobType, processor)

/**
 * Removes a plugin's processor, unless another one has replaced it meanwhile. If the app has its own for the type, that
 * one is used again.
 */
export function unregisterJobProcessor(jobType: string, processor: JobProcessor): void {
	if (JOB_PROCESSORS.get(jobType) !== processor) return
	const own = builtinProcessors.get(jobType)
	if (own) JOB_PROCESSORS.set(jobType, own)
	else JOB_PROCESSORS.delete(jobType)
}
