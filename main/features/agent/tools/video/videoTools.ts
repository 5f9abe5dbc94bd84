/*
 * Gives agents tools that read a clip's facts or make a new asset out of existing ones. Those
 * built by `opTool` share one path: `plan` turns the input into a `VideoOp`, `runVideoOp` carries
 * it out, `verifyOutput` looks at the file made, and the answer merges what these steps returned.
 * `trim` and `crop` probe the source within `plan`, so a span or box outside the clip throws
 * before `runVideoOp` is called. The other plans check at most their own input.
 */
import type * as z from 'zod'
import { errorText } from '#shared'
import type { ProbeResult } from '../../../media/ffprobe'
import type { OutputExpectations } from '../../../media/outputChecks'
import { runVideoOp } from '../../../media/runVideoOp'
import { BED_VOLUME } from '../../../media/soundtrackArgs'
import type { VideoOp } from '../../../media/videoOpArgs'
import { type AgentTool, defineTool, fail, succeed, type ToolResult } from '../agentTool'
import { list, number, text } from '../schemas'
import { assetUrlField, audioUrlField, probeAsset } from './assetArgs'
import { extractFrames } from './extractFrames'
import { expectField, verifyOutput } from './verifyOutput'

const NEW_ASSET =
	'The result is a new asset and the source stays as it is. Nothing is placed on the canvas: do that with propose_canvas_ops, with the new assetUrl in data.videoUrl (or data.audioUrl) of a new node, when the user wants it there.'

/**
 * Belongs only in the descriptions of `trim` and `crop`, because only their plans return a
 * `probe`, which `run` then copies into the answer.
 */
const SOURCE_FACTS = "The answer's probe tells of the source, not of the result."

interface PlannedOp {
	op: VideoOp
	/** The facts about the source clip, if `plan` had to read them. */
	probe?: ProbeResult
}

/**
 * `name`, `description` and `question` go on to `defineTool` untouched. `Shape` ties `input` to
 * `plan`, so a plan sees exactly the fields that its own tool declares.
 */
interface OpTool<Shape extends z.ZodRawShape> extends Pick<AgentTool, 'name' | 'description' | 'question'> {
	input: Shape
	/** Prepares the operation. May throw on impossible input, so that ffmpeg doesn't run in vain. */
	plan(input: z.output<z.ZodObject<Shape>>, signal: AbortSignal): PlannedOp | Promise<PlannedOp>
}

/** A tool that makes a new asset of others. */
const opTool = <Shape extends z.ZodRawShape>({ plan, input, ...tool }: OpTool<Shape>): AgentTool =>
	defineTool({
		...tool,
		input: { ...input, expect: expectField },
		async run(given, { signal }): Promise<ToolResult> {
			// `expect` is added to every tool made here and is no part of `Shape`, so it is taken
			// off before `plan` gets the rest. Otherwise it would slip into plans that spread
			// their remaining input, as `trim` and `crop` do.
			const { expect, ...asked } = given as { expect?: OutputExpectations }
			const { op, probe } = await plan(asked as z.output<z.ZodObject<Shape>>, signal)
			const made = await runVideoOp(op, signal)
			const { rows, ...outcome } = await verifyOutput(made.path, expect, signal)
			// Later spreads win, so a field of `outcome` replaces one of the same name in `made`.
			// The rows stand beside the result as `checks`, not within what `succeed` is given.
			return { ...succeed({ ...made, ...(probe && { probe }), ...outcome }), ...(rows && { checks: rows }) }
		},
	})

/**
 * Built with `defineTool` directly, since it makes no file: there is nothing to run or verify, and
 * no `expect` to ask for.
 */
const probe = defineTool({
	name: 'probe',
	description:
		"A clip's facts: duration, size in pixels, frame rate, codecs, and whether it has sound. Changes nothing. Call it before trim and crop, which refuse values outside these facts. Don't run ffprobe yourself.",
	input: { assetUrl: assetUrlField },
	run: async ({ assetUrl }, { signal }) => succeed({ ...(await probeAsset(assetUrl, signal)) }),
})

const trim = opTool({
	name: 'trim',
	question: 'asksToTrim',
	description: `Cuts a part out of a clip. ${NEW_ASSET} ${SOURCE_FACTS} This is the way to cut, not ffmpeg in a terminal.`,
	input: {
		assetUrl: assetUrlField,
		startSec: number('Where the part begins, in seconds: 0 or more.'),
		endSec: number("Where it ends, in seconds: after startSec and within the clip's duration."),
	},
	async plan({ assetUrl, ...span }, signal) {
		const clip = await probeAsset(assetUrl, signal)
		return { op: { op: 'trim', assetUrl, ...checkTrimSpec(span, clip) }, probe: clip }
	},
})

interface Span {
	startSec: number
	endSec: number
}

/**
 * Turns a start and an end into a start and a length, which is what the operation carries. The
 * length is rounded to milliseconds to drop floating-point noise: 0.1 to 0.3 gives
 * 0.19999999999999998, which becomes 0.2.
 */
function checkTrimSpec({ startSec, endSec }: Span, { durationSec }: Pick<ProbeResult, 'durationSec'>) {
	if (startSec < 0) throw new Error('startSec must be >= 0')
	if (endSec <= startSec) throw new Error('endSec must be greater than startSec')
	// An end may pass the probed duration by up to a millisecond, so a rounded value isn't
	// refused: in a clip of 4 s, 4.0005 is accepted and 4.01 throws.
	if (endSec - durationSec > 0.001) throw new Error(`endSec ${endSec}s is past the clip's end (${durationSec}s)`)
	return { startSec, durationSec: Math.round((endSec - startSec) * 1000) / 1000 }
}

const crop = opTool({
	name: 'crop',
	question: 'asksToCrop',
	description: `Cuts a rectangle out of the picture of a clip. It must lie within the frame: probe first. Odd sizes are rounded down to even ones, which the encoder needs. ${NEW_ASSET} ${SOURCE_FACTS}`,
	input: {
		assetUrl: assetUrlField,
		x: number('The left edge, in pixels: 0 or more.'),
		y: number('The top edge, in pixels: 0 or more.'),
		w: number('In pixels, 2 or more.'),
		h: number('In pixels, 2 or more.'),
	},
	async plan({ assetUrl, ...box }, signal) {
		const clip = await probeAsset(assetUrl, signal)
		return { op: { op: 'crop', assetUrl, ...checkCropSpec(box, clip) }, probe: clip }
	},
})

type Box = Record<'x' | 'y' | 'w' | 'h', number>

function checkCropSpec(box: Box, { width, height }: Pick<ProbeResult, 'width' | 'height'>) {
	if (box.x < 0 || box.y < 0) throw new Error('x and y must be >= 0')
	if (box.w < 2 || box.h < 2) throw new Error('w and h must be at least 2 pixels')
	// A width or height of 0 in the probe switches off the check for that side. The far edge may
	// touch the border: at a width of 1920, x 1000 with w 920 passes, and w 921 throws. The box is
	// returned as given, without rounding.
	if (width > 0 && box.x + box.w > width) throw new Error(`crop box exceeds the frame width (${width}px)`)
	if (height > 0 && box.y + box.h > height) throw new Error(`crop box exceeds the frame height (${height}px)`)
	return box
}

const concat = opTool({
	name: 'concat',
	question: 'asksToJoin',
	description: `Joins clips end to end, in the order given. They are encoded anew, as clips of different services share neither codec nor time base; silent ones may be among them. Long clips take minutes. ${NEW_ASSET}`,
	input: { assetUrls: list(text(), 'Two or more asset URLs, in the order of play.') },
	plan({ assetUrls }) {
		// Blank entries are dropped before counting, so one URL and one blank are refused.
		// Duplicates stay, so a clip can be joined to itself.
		const clips = assetUrls.filter((url) => url.trim())
		if (clips.length < 2) throw new Error('assetUrls must list at least two canvas asset URLs')
		return { op: { op: 'concat', assetUrls: clips } }
	},
})

const overlaySubtitle = opTool({
	name: 'overlay_subtitle',
	question: 'asksToSubtitle',
	description: `Burns subtitles into a clip. ${NEW_ASSET}`,
	input: {
		assetUrl: assetUrlField,
		subtitleText: text('The content of an SRT, ASS or VTT file, not its path.'),
	},
	plan({ assetUrl, subtitleText }) {
		// The `m` flag lets any line match, not just the first: a line with nothing but a number
		// (an SRT cue), `[Script Info]` or `WEBVTT`. A file path given by mistake has none of
		// these and is refused.
		if (!/^\s*(\d+\s*$|\[Script Info\]|WEBVTT)/m.test(subtitleText))
			throw new Error("subtitleText does not look like SRT/ASS/VTT — start with '1', '[Script Info]' or 'WEBVTT'")
		return { op: { op: 'overlay_subtitle', assetUrl, subtitleText } }
	},
})

const NO_SUBTITLES =
	'this ffmpeg build has no subtitle support (libass). Install a build with libass (brew install ffmpeg, or the gpl build) and retry; the caption file itself was fine.'

const mixAudio = opTool({
	name: 'mix_audio',
	question: 'asksToMix',
	description: `Mixes another sound under a clip's own, such as music under a dialogue. A silent clip gets the new sound alone. ${NEW_ASSET}`,
	input: {
		assetUrl: assetUrlField,
		audioUrl: audioUrlField,
		volume: number(
			`How loud the added sound is, 0 to 4: ${BED_VOLUME} unless you say so. 1 is its own loudness.`,
		).optional(),
	},
	// The default applies only when `volume` is left out. A 0 stays 0 and is allowed, as is 4.
	plan({ assetUrl, audioUrl, volume = BED_VOLUME }) {
		if (volume < 0 || volume > 4) throw new Error('volume must be between 0 and 4')
		return { op: { op: 'mix_audio', assetUrl, audioUrl, volume } }
	},
})

export const audioSplit = opTool({
	name: 'audio_split',
	question: 'asksToSplit',
	description: `Takes the sound of a clip out as an mp3 of its own. Fails when the clip has none: probe first when you are unsure. ${NEW_ASSET}`,
	input: { assetUrl: assetUrlField },
	plan: ({ assetUrl }) => ({ op: { op: 'audio_split', assetUrl } }),
})

/**
 * Turns one known failure into a failed result that tells the agent what to install, and throws
 * all others on unchanged. It relies on `run` returning a promise, which the async `run` of
 * `opTool` does even when `plan` throws.
 */
function withSubtitleHint(tool: AgentTool): AgentTool {
	return {
		...tool,
		run: (input, context) =>
			tool.run(input, context).catch((error) => {
				if (/No such filter.*subtitles/i.test(errorText(error))) return fail(NO_SUBTITLES)
				throw error
			}),
	}
}

/** The video tools except `audioSplit`, in the order in which agents see them. */
export const VIDEO_TOOLS = [probe, trim, crop, concat, withSubtitleHint(overlaySubtitle), mixAudio, extractFrames]
