/*
 * Exposes the video features to pages as procedures, each with a zod schema except `available`,
 * which takes no input. A `run` request is one of three operations told apart by `op`, and goes
 * through `runMediaJob` with `runVideoOp` as the worker. The other procedures hand their request
 * straight to one function. Importing the module also has a side effect: it registers the film
 * converter.
 */
import * as z from 'zod'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { setFilmConverter } from '../jobs/convertFetched'
import { type Availability, analyzeVideo, VideoAnalyzeRequest, videoAnalyzeAvailability } from './analyzeVideo'
import { convertHevc } from './convertHevc'
import { probeFfmpeg } from './ffmpegAvailability'
import { filmFacts } from './filmFacts'
import { MEDIA_JOB_FIELDS, runMediaJob } from './runMediaJob'
import { runVideoOp } from './runVideoOp'
import { AssetSaveRequest, saveAssetAs } from './saveAssetAs'

/**
 * Spread into each operation, so that `runMediaJob` finds its own fields beside the operation's.
 */
const source = { ...MEDIA_JOB_FIELDS, assetUrl: z.string().min(1) }
const offset = z.number().min(0)
const side = z.number().min(2)

/** The operations that pages can ask for. Agents have more. */
const VideoOpRequest = z.discriminatedUnion('op', [
	z.object({ op: z.literal('trim'), ...source, startSec: offset, durationSec: z.number().positive() }),
	z.object({ op: z.literal('crop'), ...source, x: offset, y: offset, w: side, h: side }),
	z.object({ op: z.literal('audio_split'), ...source }),
])

const unavailable = (reason: string): Availability => ({ available: false, reason })

/** Says for each video tool whether it can be used on this computer. */
async function videoCapabilities() {
	const [ffmpeg, analyze] = await Promise.all([probeFfmpeg(), videoAnalyzeAvailability()])
	// Trim, crop and audio split share one answer. If ffmpeg can't be used, its result is passed
	// on whole, otherwise only `available: true` is kept.
	const cut: Availability = ffmpeg.available ? { available: true } : ffmpeg
	return {
		trim: cut,
		crop: cut,
		audio_split: cut,
		analyze,
		upscale: unavailable('No vendor supporting video upscaling available yet'),
		desubtitle: unavailable('No vendor supporting video subtitle removal available yet'),
		inpaint: unavailable('No vendor supporting video inpainting available yet'),
	}
}

export const videoRouter = {
	available: invokeProcedure(() => videoCapabilities()),
	run: validatedProcedure(VideoOpRequest, (request) => runMediaJob('video_op', request, runVideoOp)),
	analyze: validatedProcedure(VideoAnalyzeRequest, (request) => analyzeVideo(request)),
	facts: validatedProcedure(z.object({ assetUrl: z.string().min(1) }), ({ assetUrl }) => filmFacts(assetUrl)),
	save: validatedProcedure(AssetSaveRequest, (request) => saveAssetAs(request)),
}

// Runs once, on import. Without an import of this router, the jobs feature would have no converter
// from here.
setFilmConverter(convertHevc)
