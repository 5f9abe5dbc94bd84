/*
 * Takes still pictures from a clip and returns them as base64 PNGs, beside a list of their times.
 * The clip is probed once: its length decides which times are usable, and their number decides the
 * size of the pictures. ffmpeg writes each picture to the temporary folder, where it is read back
 * while the folder still exists. This goes one by one, so pictures and times have the same order.
 */
import { access, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { clipOf, type MediaFacts, probeMedia } from '../../../media/ffprobe'
import { playbackFilters } from '../../../media/joinClips'
import { runFfmpeg } from '../../../media/runFfmpeg'
import { openAt } from '../../../media/videoOpArgs'
import { defineTool, fail, succeed } from '../agentTool'
import { list, number } from '../schemas'
import { assetUrlField, withClip } from './assetArgs'

const MAX_FRAMES = 6
/** The longest side of a frame in pixels. Frames are small, because some agents disconnect if an answer is too long. */
const longestSide = (frames: number): number => (frames > 3 ? 512 : 768)

const NOTE = 'The frames are attached as images — look at them before claiming the result is what the user asked for.'

export const extractFrames = defineTool({
	name: 'extract_frames',
	description:
		'Shows you frames of a clip as images, at the times you name or evenly spread. Use it to check your own results: a cut that lands on a black frame passes every check of duration and size.',
	input: {
		assetUrl: assetUrlField,
		count: number('How many frames, evenly spread: 1 to 6; 1 unless you say so.').optional(),
		timestamps: list(number(), 'Seconds, at most 6; in place of count.').optional(),
	},
	run: (input, { signal }) =>
		withClip(input.assetUrl, 'vellora-frames-', async (clip, folder) => {
			const facts = await probeMedia(clip, signal)
			const probe = clipOf(facts)
			const times = frameTimestamps(input, probe.durationSec)
			if (times.length === 0) return fail('no usable timestamps inside the clip')
			const images = []
			for (const [index, seconds] of times.entries()) {
				const picture = join(folder, `frame-${index}.png`)
				// The size follows from the times that are left, not from those asked for: of four
				// timestamps with two outside the clip, two frames remain, with sides of up to 768
				// pixels.
				await writeFrame(clip, seconds, picture, { side: longestSide(times.length), facts, signal })
				images.push({ mimeType: 'image/png', dataBase64: await readFile(picture, 'base64') })
			}
			const frames = times.map((sec) => ({ sec, mimeType: 'image/png' }))
			return { ...succeed({ frames, probe, note: NOTE }), images }
		}),
})

interface Wanted {
	timestamps?: number[]
	count?: number
}

/**
 * Named times win over `count`. Those outside the clip are dropped before the list is cut to six,
 * so they take no places. Order and duplicates stay, and the result can be empty.
 */
function frameTimestamps({ timestamps, count = 1 }: Wanted, durationSec: number): number[] {
	if (timestamps) {
		// Up to a millisecond past the end still counts as inside: in a clip of 2 s, 2.0005 passes
		// and 2.01 doesn't.
		const isInside = (seconds: number) => seconds >= 0 && seconds - durationSec <= 0.001
		return timestamps.filter(isInside).slice(0, MAX_FRAMES)
	}
	const frames = Math.min(Math.max(1, Math.trunc(count)), MAX_FRAMES)
	// Takes the middle of equal parts, rounded to milliseconds, which avoids the very start and
	// end: 2 s and 6 frames give 0.167, 0.5 and so on up to 1.833.
	return Array.from({ length: frames }, (_, k) => Math.round(((k + 0.5) * durationSec * 1000) / frames) / 1000)
}

async function writeFrame(
	clip: string,
	seconds: number,
	picture: string,
	{ side, facts, signal }: { side: number; facts: MediaFacts; signal: AbortSignal },
): Promise<void> {
	// Shrinks and never enlarges, because each side is also limited to the input's own: with a
	// side of 768, 800x450 becomes 768x432, and 64x64 stays. The playback filters are put directly
	// in front, so they must bring their own comma.
	const fit = `${playbackFilters(facts)}scale=w='min(${side},iw)':h='min(${side},ih)':force_original_aspect_ratio=decrease,format=rgb24`
	const { args, filter } = openAt(clip, seconds, facts)
	const one = [...args, '-frames:v', '1', '-vf', `${filter},${fit}`]
	// After the last frame ffmpeg writes no picture, but reports no error. Then the last three seconds are read instead:
	// each of their frames replaces the one before, so the last one remains.
	const last = ['-sseof', '-3', '-i', clip, '-update', '1', '-vf', fit]
	// The last resort reads the whole clip in the same way, for clips where reading from three
	// seconds before the end gives no picture.
	const lastOfAll = ['-i', clip, '-update', '1', '-vf', fit]
	for (const args of [one, last, lastOfAll]) {
		await runFfmpeg([...args, '-y', picture], signal)
		// The file itself decides whether an attempt has worked. If all three leave none, this
		// returns normally, and the caller's `readFile` then fails the call.
		const isThere = await access(picture).then(
			() => true,
			() => false,
		)
		if (isThere) return
	}
}
