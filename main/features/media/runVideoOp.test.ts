/*
 * Runs the real ffmpeg on small clips and checks the files that come out, mostly by probing them
 * and by measuring loudness and brightness. The clips are made once before the tests and lie in a
 * shared assets folder, to which some tests add clips under names of their own. Most operations go
 * straight to `runVideoOp`. The last two tests also go through the router's handlers, for the
 * facts, error messages and request schema that a caller gets.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test, vi } from 'vitest'
import { brightnessAt, delay, loudness, makeClip, makePhoneClip, makeScreenRecording } from '../../../tests/clips'
import { assetsDir, userDataDir } from '../../core/paths'
import { type MediaFacts, probeMedia } from './ffprobe'
import { runVideoOp } from './runVideoOp'
import type { VideoOp } from './videoOpArgs'
import { videoRouter } from './videoRouter'

const context = { senderId: 1 }
const wide = join(assetsDir, 'wide.mp4')
const small = join(assetsDir, 'small.mp4')
const spoken = join(assetsDir, 'spoken.mp4')
const phone = join(assetsDir, 'phone.mp4')
const odd = join(assetsDir, 'odd.gif')
const web = join(assetsDir, 'web.webm')
/**
 * Returns what ffmpeg writes to its standard output, as a buffer, and throws if ffmpeg fails. So a
 * clip that can't be made stops the setup at once.
 */
const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', ...args])

beforeAll(() => {
	// The apostrophe and the space are there on purpose: a path below this folder has to survive
	// the quoting inside ffmpeg's subtitle filter.
	const workDir = join(userDataDir, "mei's work")
	for (const folder of [workDir, assetsDir]) mkdirSync(folder)
	vi.stubEnv('TMPDIR', workDir)
	vi.stubEnv('SHELL', '')
	makeClip(wide, { size: '320x180', fps: 24, seconds: 1, tone: 440 })
	makeClip(small, { size: '100x100', fps: 30, seconds: 0.5 })
	makePhoneClip(phone, { size: '320x180', seconds: 0.5 })
	// Copies the tracks unchanged and adds only the keyword that marks a film as spoken, so the
	// tone in it counts as speech.
	ffmpeg('-i', wide, '-c', 'copy', '-metadata', 'keywords=speech', spoken)
	// Both sides are odd. An H.264 result has to lose one column and one row, from 101x57 to
	// 100x56.
	ffmpeg('-f', 'lavfi', '-i', 'testsrc=s=101x57:r=10:d=2', odd)
	// The picture lasts 2 seconds but the sound only 0.5, and VP8 is not among the codecs that
	// mixing copies. So this clip tests both the filling up with silence and the encoding anew.
	ffmpeg('-f', 'lavfi', '-i', 'testsrc=s=101x57:r=10:d=2', '-f', 'lavfi', '-i', 'sine=440:d=0.5', '-c:v', 'libvpx', web)
	// Longer than the films it is added to, and an octave above the 440 Hz of the clips, so that
	// the two can be told apart in a mix.
	ffmpeg('-f', 'lavfi', '-i', 'sine=880:d=5', join(assetsDir, 'long.mp3'))
	// Vitest calls the function that a `beforeAll` returns once the tests of this file are done.
	return () => vi.unstubAllEnvs()
})

/**
 * One decimal digit means that the length may be off by less than 0.05 seconds, for example 0.46
 * to 0.54 for a clip of 0.5.
 */
const about = (seconds: number) => expect.closeTo(seconds, 1)

// Each row states only the facts that matter to it. Joined clips take size and rate from the first
// one and add up their lengths: 1 s at 24 fps and 0.5 s at 30 fps give 1.5 s at 24 fps. The phone
// clip is made as 320x180 but counts as 180x320, so the crop at y 200 with a height of 100 fits
// only if it is applied to the upright picture.
test.each<[name: string, op: VideoOp, made: Partial<MediaFacts>]>([
	[
		'a part of a clip',
		{ op: 'trim', assetUrl: wide, startSec: 0.5, durationSec: 0.5 },
		{ durationSec: about(0.5), width: 320 },
	],
	[
		'a corner, in the even numbers that the encoder takes',
		{ op: 'crop', assetUrl: wide, x: 3, y: 5, w: 101.7, h: 57 },
		{ width: 100, height: 56 },
	],
	['its sound alone', { op: 'audio_split', assetUrl: wide }, { hasAudio: true, hasVideo: false }],
	[
		'clips that fit together, joined',
		{ op: 'concat', assetUrls: [wide, wide] },
		{ durationSec: about(2), width: 320, height: 180, fps: 24 },
	],
	[
		'a small and silent clip of another rate, joined to a wide one',
		{ op: 'concat', assetUrls: [wide, small] },
		{ durationSec: about(1.5), width: 320, height: 180, fps: 24, hasAudio: true },
	],
	['a silent clip and one with voices, joined', { op: 'concat', assetUrls: [small, spoken] }, { isSpoken: true }],
	[
		'a clip with its subtitles',
		{ op: 'overlay_subtitle', assetUrl: wide, subtitleText: '1\n00:00:00,000 --> 00:00:02,000\n你好, Mei\n' },
		{ durationSec: about(1), width: 320 },
	],
	[
		'a silent clip with the sound of another',
		{ op: 'mix_audio', assetUrl: small, audioUrl: wide, volume: 1 },
		{ durationSec: about(0.5), width: 100, hasAudio: true },
	],
	[
		'a part of a clip with odd sides',
		{ op: 'trim', assetUrl: odd, startSec: 0, durationSec: 1 },
		{ width: 100, height: 56 },
	],
	[
		'one with subtitles',
		{ op: 'overlay_subtitle', assetUrl: odd, subtitleText: '1\n00:00:00,000 --> 00:00:02,000\nMei\n' },
		{ width: 100, height: 56 },
	],
	['two of them, joined', { op: 'concat', assetUrls: [web, web] }, { width: 100, height: 56, durationSec: about(4) }],
	[
		'a part of a clip with a spatial track',
		{ op: 'trim', assetUrl: phone, startSec: 0, durationSec: 0.4 },
		{ width: 180, height: 320, hasAudio: true },
	],
	['a corner of it', { op: 'crop', assetUrl: phone, x: 0, y: 200, w: 100, h: 100 }, { width: 100, hasAudio: true }],
	[
		'it with subtitles',
		{ op: 'overlay_subtitle', assetUrl: phone, subtitleText: '1\n00:00:00,000 --> 00:00:02,000\nMei\n' },
		{ hasAudio: true },
	],
	['its usual sound alone', { op: 'audio_split', assetUrl: phone }, { hasAudio: true, hasVideo: false }],
	[
		'an animation with music',
		{ op: 'mix_audio', assetUrl: odd, audioUrl: wide, volume: 1 },
		{ vcodec: 'h264', hasAudio: true },
	],
])('ffmpeg makes %s', async (_name, op, made) => {
	const { path } = await runVideoOp(op)
	expect(await probeMedia(path)).toMatchObject(made)
	// A track for sound may exist and still be silent, so rows that promise sound are also
	// measured. The measured stretch ends at 0.4 s, which is as long as the shortest result.
	if (made.hasAudio) expect(loudness(path, 0.1, 0.3)).toBeGreaterThan(-50)
})

// At 1.5 s the film's own sound has been over for a second, so what is heard there can only be the
// music. The length of 2 s shows that the song of 5 s is cut off with the picture.
test('music goes on to the end of the film, also after the film’s own sound', async () => {
	const { path } = await runVideoOp({
		op: 'mix_audio',
		assetUrl: web,
		audioUrl: join(assetsDir, 'long.mp3'),
		volume: 1,
	})
	expect(await probeMedia(path)).toMatchObject({ vcodec: 'h264', durationSec: about(2) })
	expect(loudness(path, 1.5, 0.4)).toBeGreaterThan(loudness(join(assetsDir, 'long.mp3'), 1.5, 0.4) - 4)
})

// Picture and sound of the recording both switch on somewhere between 7 and 8.9 s. The three cuts
// lie before the change, across it and after it.
test('a cut of a screen recording, which holds a picture only when something changes, begins with what is seen then', async () => {
	const assetUrl = makeScreenRecording(join(assetsDir, 'screen.mp4'))
	const levels = []
	for (const [startSec, durationSec] of [
		[2, 4],
		[7, 2],
		[10, 1],
	] as const) {
		const { path } = await runVideoOp({ op: 'trim', assetUrl, startSec, durationSec })
		expect(await probeMedia(path)).toMatchObject({ durationSec: about(durationSec), fps: 30 })
		// Gives a pair of "is bright" and "is heard" for the start and for the last tenth of a
		// second of the cut. For the cut from 7 to 9 that is at 0 and at 1.9 s.
		levels.push(
			[0, durationSec - 0.1].map((second) => [brightnessAt(path, second)[0]! > 127, loudness(path, second, 0.1) > -50]),
		)
	}
	const [before, after] = [
		[false, false],
		[true, true],
	]
	expect(levels).toEqual([
		[before, before],
		[before, after],
		[after, after],
	])
})

test('an ordinary clip is cut exactly to the frame', async () => {
	const assetUrl = join(assetsDir, 'steps.mp4')
	// Each picture carries its own number N as its brightness, 16 + 4 * N. The 48 pictures reach
	// 204, which is still within the video range. With `-g 100` there need be no key frame at the
	// cut, so a cut that just jumped to a key frame would show wrong numbers.
	ffmpeg('-f', 'lavfi', '-i', "color=s=64x36:r=24:d=2,geq=lum='16+4*N':cb=128:cr=128", '-g', '100', assetUrl)
	const { path } = await runVideoOp({ op: 'trim', assetUrl, startSec: 0.5, durationSec: 1 })
	// Shrinks each picture to a single gray pixel, so the output holds one byte per picture.
	const frames = ffmpeg('-i', path, '-vf', 'scale=1:1,format=gray', '-f', 'rawvideo', '-')
	// Turns the gray level back into the picture's number. Picture 12 has brightness 64, which
	// becomes gray 56, and 56 * 219 / 255 / 4 rounds to 12. A cut at 0.5 s of 24 fps has to begin
	// with 12 and end with 35.
	expect([...frames].map((level) => Math.round((level * 219) / 255 / 4))).toEqual(
		Array.from({ length: 24 }, (_, n) => 12 + n),
	)
})

test('music begins with the film, also below sound that begins later', async () => {
	const clip = { size: '64x36', fps: 30, seconds: 1, tone: 440, toneSeconds: 0.5 }
	// The tone of half a second now sounds from 0.5 to 1 s, so the film's sound track starts later
	// than its picture.
	const assetUrl = delay('sound', makeClip(join(assetsDir, 'late.mp4'), clip), 0.5)
	const { path } = await runVideoOp({ op: 'mix_audio', assetUrl, audioUrl: join(assetsDir, 'long.mp3'), volume: 1 })
	// One row per tone, with one value for each half of the film. The film's 440 Hz may be heard
	// only in the second half, the music's 880 Hz in both.
	const heard = [440, 880].map((tone) => [0.1, 0.6].map((second) => loudness(path, second, 0.3, tone) > -40))
	expect(heard).toEqual([
		[false, true],
		[true, true],
	])
})

test('silent clips become a silent film, though it has a track for sound', async () => {
	const { assetUrl, path } = await runVideoOp({ op: 'concat', assetUrls: [small, small] })
	expect(await probeMedia(path)).toMatchObject({ hasAudio: true })
	const facts = { durationSec: about(1), width: 100, height: 100 }
	// `hasAudio` tells only that there is a track, which joining always makes. `isHeard` has to be
	// false for a track that holds nothing but silence.
	expect(await videoRouter.facts.handle([{ assetUrl }], context)).toEqual({ ...facts, isHeard: false })
})

test('a cut that would hold nothing fails, and ffmpeg says why it can not do something', async () => {
	const assetUrl = small
	const before = readdirSync(assetsDir)
	const cut = { op: 'trim', assetUrl, startSec: 5, durationSec: 1 } as const
	await expect(videoRouter.run.handle([cut], context)).rejects.toThrow('The result would be empty')
	// A window of 500x500 passes the check for at least 2x2, so it is ffmpeg that refuses it for a
	// clip of 100x100. The `s` flag lets the pattern match across the line breaks in ffmpeg's
	// message.
	await expect(videoRouter.run.handle([{ op: 'crop', assetUrl, x: 0, y: 0, w: 500, h: 500 }], context)).rejects.toThrow(
		/^ffmpeg exited with code 1: .*Invalid too big or non positive size for width '500'/s,
	)
	// Neither failure may leave a file among the assets. This has to be compared before the torn
	// clip is written to the same folder.
	expect(readdirSync(assetsDir)).toEqual(before)
	const torn = join(assetsDir, 'torn.mp4')
	// The first 999 bytes still look like a film, but the index that ffmpeg needs for reading it
	// is gone.
	writeFileSync(torn, readFileSync(wide).subarray(0, 999))
	await expect(videoRouter.run.handle([{ ...cut, assetUrl: torn }], context)).rejects.toThrow(
		/^The file is damaged\. .*moov atom not found/s,
	)
	// The schema refuses the request to join clips, though `runVideoOp` can do it, and a crop
	// window that is less than 2 pixels wide.
	const accepts = (request: object) => videoRouter.run.schema!.safeParse({ assetUrl, ...request }).success
	expect([
		accepts(cut),
		accepts({ op: 'concat', assetUrls: [assetUrl, assetUrl] }),
		accepts({ op: 'crop', x: 0, y: 0, w: 1, h: 9 }),
	]).toEqual([true, false, false])
})
