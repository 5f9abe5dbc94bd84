/*
 * Merges real clips, pictures and tones through the handler of `mergeRouter` and measures the file
 * that comes out: its size, length, loudness, brightness and colours. Most inputs are plain
 * colours and single tones, so a level at a chosen moment or pixel tells which input is there. The
 * tests share the assets folder and the two clips made at the start. Temporary files go to a
 * folder of their own, so that leftovers can be seen.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import sharp, { type Sharp } from 'sharp'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import {
	brightnessAt,
	type ClipOptions,
	delay,
	ffmpegsOn,
	hdr,
	loudness,
	makeClip,
	makePhoneClip,
	makeTone,
	pathWithFfmpeg,
} from '../../../tests/clips'
import { assetPathOf } from '../../core/assetPath'
import { assetsDir, userDataDir } from '../../core/paths'
import { forgetUserEnv } from '../../core/userPath'
import { assetUrlOf, storeGeneratedAsset } from '../assets/storeAsset'
import { jobEngine } from '../jobs/jobEngine'
import { jobStore } from '../jobs/jobStore'
import { probeFile, probeMedia } from './ffprobe'
import { mergeRouter } from './mergeRouter'

const context = { senderId: 1 }
/**
 * The temporary files lie below this path. Its apostrophe would end a quoted text in a filter
 * graph if it weren't escaped.
 */
const workDir = join(userDataDir, "mei's work")
const clip = (name: string, options: ClipOptions) => assetUrlOf(makeClip(join(assetsDir, name), options))
let wide = ''
let small = ''

beforeAll(() => {
	// Without `recursive`, this throws if a folder is there already, so the tests start with empty
	// ones.
	for (const folder of [workDir, assetsDir]) mkdirSync(folder)
	vi.stubEnv('TMPDIR', workDir)
	// The app must not read the PATH of this computer's login shell.
	vi.stubEnv('SHELL', '')
	wide = clip('wide.mp4', { size: '320x180', fps: 24, seconds: 1, tone: 440 })
	small = clip('small.mp4', { size: '100x100', fps: 30, seconds: 0.5 })
	return () => vi.unstubAllEnvs()
})

/**
 * The request is spread last, so a test can replace the defaults.
 */
const merge = (request: Parameters<typeof mergeRouter.gridMerge.handle>[0][0]) =>
	mergeRouter.gridMerge.handle([{ number: false, soundUrls: [], voiceUrls: [], ...request }], context)

/** Makes the app use an ffmpeg that first runs a line of shell code, until the test ends. */
function useFfmpeg(line: string): void {
	// Read before it is replaced, so that the end of the test brings back the PATH from before.
	const { PATH } = process.env
	const use = (path: string | undefined) => {
		vi.stubEnv('PATH', path)
		forgetUserEnv()
	}
	use(pathWithFfmpeg(join(userDataDir, 'programs'), line))
	// Runs after a failed test too, so the replaced ffmpeg doesn't reach the tests below.
	onTestFinished(() => use(PATH))
}

test('clips of any size and rate become one film as long as all and as sharp as the sharpest, with the sound of those that have one', async () => {
	const upright = clip('upright.mp4', { size: '1080x1920', fps: 60, seconds: 1, tone: 880 })
	// These bytes match the MP4 signature in `assertMediaFile`, so the damage shows only when the
	// file is probed.
	const broken = await storeGeneratedAsset(Buffer.from('\0\0\0\x20ftypisom, and nothing more'), 'video/mp4')
	const gone = 'vellora-asset://asset/gone.mp4'
	const assetUrls = [wide, broken.assetUrl, small, gone, upright]
	const jobId = crypto.randomUUID()
	const film = await merge({ jobId, nodeId: 'n', mode: 'concat', outKind: 'video', ratio: '16:9', assetUrls })

	const probe = await probeFile(film.path)
	// The sharpest clip is 1080 on its short side, which gives 1920x1080 at 16:9.
	expect(probe).toMatchObject({ width: 1920, height: 1080, fps: 30, hasAudio: true })
	expect(probe.durationSec).toBeCloseTo(2.5, 1)
	// The film is 1 + 0.5 + 1 seconds long without the two skipped files. The silent clip plays
	// from 1 to 1.5, between two with a tone.
	expect([0.2, 1.1, 1.8].map((second) => loudness(film.path, second, 0.3) > -50)).toEqual([true, false, true])
	// The index is the place in the request, so skipped files still count.
	expect(film.skipped).toEqual([
		{ index: 1, url: broken.assetUrl, reason: expect.stringMatching(/^The file is damaged.*Invalid data found/s) },
		{ index: 3, url: gone, reason: expect.stringContaining('ENOENT') },
	])

	const { jobId: _, ...result } = film
	const input = { mode: 'concat', outKind: 'video', ratio: '16:9', number: false, nodeId: 'n', assetUrls }
	expect(await jobStore.get(jobId)).toMatchObject({
		type: 'grid_merge',
		status: 'completed',
		nodeId: 'n',
		input,
		result,
	})
	expect(readdirSync(workDir)).toEqual([])
	// The same job must not be made twice.
	await expect(merge({ jobId, mode: 'concat', outKind: 'video', ratio: '16:9', assetUrls })).rejects.toThrow('exists')
}, 60_000)

test('clips of phones and cameras look and sound in a film as they do alone', async () => {
	const white = { size: '320x180', fps: 30, seconds: 0.5, colour: 'white' }
	const phone = assetUrlOf(makePhoneClip(join(assetsDir, 'phone.mp4'), white))
	// Pixels 4/3 as wide as high make 240x180 look like 320x180, so this clip must fill a 16:9
	// frame. Its grey must come out as white once the HDR is converted.
	const camcorder = { size: '240x180', colour: '#949494', more: ['-vf', 'setsar=4/3', ...hdr('smpte2084')] }
	// The tone starts 0.25 seconds into the clip. As the fourth clip begins at 1.5, the film must
	// be quiet at 1.55 and heard at 1.8.
	const late = delay('sound', makeClip(join(assetsDir, 'sound.mp4'), { ...white, tone: 440, toneSeconds: 0.25 }), 0.25)
	const assetUrls = [
		phone,
		clip('white.mp4', white),
		clip('camcorder.mp4', { ...white, ...camcorder }),
		assetUrlOf(late),
	]
	const film = async () => (await merge({ mode: 'concat', outKind: 'video', ratio: '16:9', assetUrls })).path
	// Looks at the middle of each half-second clip. Dividing by 16 turns white (255) into 16 and
	// hides small losses of the encoder.
	const levels = (path: string) =>
		[0.25, 0.75, 1.25, 1.75].map((second) => brightnessAt(path, second, 9).map((level) => Math.round(level / 16)))

	const path = await film()
	// An upright 9:16 film covers 81/256 of the width of a 16:9 frame, nearly a third, so only the
	// middle three of nine levels are white.
	const [upright, wide] = [[0, 0, 0, 16, 16, 16, 0, 0, 0], Array(9).fill(16)]
	expect(levels(path)).toEqual([upright, wide, wide, wide])
	expect((await probeMedia(path)).isHdr).toBe(false)
	expect([0.2, 1.55, 1.8].map((second) => loudness(path, second, 0.15) > -50)).toEqual([true, false, true])

	const grid = await merge({ mode: 'grid', outKind: 'image', ratio: '16:9', assetUrls: [phone, assetUrls[2]!] })
	const { data, info } = await sharp(grid.path).greyscale().raw().toBuffer({ resolveWithObject: true })
	// Two cells of 512x288 lie side by side, and row 144 is their middle. Greyscale leaves one
	// byte a pixel, so x is the offset in the row.
	const row = data.subarray(144 * info.width)
	// x = 10 is the black beside the upright clip. The second cell goes from 520 to 1031, so 525
	// and 1025 show that its clip reaches both edges.
	expect([10, 256, 525, 1025].map((x) => row[x]! > 240)).toEqual([false, true, true, true])

	// This ffmpeg lists no filters and fails if `zscale` is used after all.
	useFfmpeg('case "$*" in *-filters) exit;; *zscale*) exit 1;; esac')
	// The film is still made, but without the conversion the middle of the phone's clip stays
	// darker than white.
	expect(levels(await film())[0]![4]).toBeLessThan(15)
}, 60_000)

test('a voice and a song play under the whole film, each at full strength, until its picture ends', async () => {
	const voice = assetUrlOf(makeTone(join(assetsDir, 'voice.wav'), { tone: 880, seconds: 0.5 }))
	const song = assetUrlOf(makeTone(join(assetsDir, 'song.mp3'), { tone: 1320, seconds: 9 }))
	const odd = join(assetsDir, 'odd.gif')
	// Both sides are odd and there is no sound, so from 1 second on only the song is heard.
	execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'testsrc=s=101x57:r=10:d=1', odd])
	const written = vi.spyOn(jobStore, 'update')
	const film = await merge({
		mode: 'concat',
		outKind: 'video',
		ratio: '1:1',
		assetUrls: [wide, assetUrlOf(odd)],
		soundUrls: [voice, small, song],
	})
	const progress = written.mock.calls.map(([, patch]) => patch.progress!)
	expect(progress.slice(-2)).toEqual([99, 100])
	// The progress must not go backwards.
	expect(progress).toEqual(progress.toSorted((a, b) => a - b))
	// Sounds are counted after the clips: with two clips, the second sound has index 3.
	expect(film.skipped).toEqual([{ index: 3, url: small, reason: 'It holds no sound' }])
	const { path } = film
	expect(await probeFile(path)).toMatchObject({ width: 720, height: 720, durationSec: expect.closeTo(2, 1) })
	// One tone has -21 dB, and more tones at the same time are louder.
	const heard = [0.1, 0.6, 1.2, 1.7].map((second) => Math.round(loudness(path, second, 0.25)))
	// Clip, voice and song together give -21 + 4.8, about -16. When the voice ends at 0.5, two
	// tones are left (-18), and over the GIF only the song (-21).
	expect(heard).toEqual([-16, -18, -21, -21])
	// The sound ends together with the picture.
	expect(loudness(path, 2.1, 1)).toBeNaN()
}, 60_000)

test('each sentence begins with its clip, or once the one before has ended, and the song lies below them', async () => {
	// The tone outlasts the picture, and the clip counts until both have ended. So the clips begin
	// at about 0, 0.59, 1.18 and 1.77.
	const sounding = clip('sounding.mp4', { size: '64x36', fps: 24, seconds: 0.5, tone: 300, toneSeconds: 0.59 })
	// Each voice has its own pitch, 600 to 3000 Hz, so that one can be measured apart from the
	// others.
	const voiceUrls = [0.3, 0.7, 0.2, 0.2, 0.3].map((seconds, index) =>
		assetUrlOf(makeTone(join(assetsDir, `voice-${index}.wav`), { tone: 600 * (index + 1), seconds })),
	)
	const soundUrls = [assetUrlOf(makeTone(join(assetsDir, 'below.wav'), { tone: 5000, seconds: 9 }))]
	const assetUrls = [sounding, sounding, 'vellora-asset://asset/gone.mp4', sounding, sounding]
	const { path } = await merge({ mode: 'concat', outKind: 'video', ratio: '16:9', assetUrls, voiceUrls, soundUrls })
	// The clips have a tone of -21 dB. A second tone makes that 3 dB louder.
	const heard = [0.1, 0.4, 0.7, 1.1, 1.35, 1.55, 1.71, 1.9, 2.2].map((second) => loudness(path, second, 0.07))
	// The second voice lasts from 0.59 to 1.29 and holds up the next two, which follow it until
	// 1.69. One of these belongs to the missing clip and is spoken all the same. The last voice
	// begins with its clip at 1.77.
	expect(heard.map(Math.round)).toEqual([-18, -21, -18, -18, -18, -18, -21, -18, -21])
	// 3000 Hz is the last voice and 5000 Hz the song, which lies 12 dB lower.
	expect([3000, 5000].map((tone) => Math.round(loudness(path, 1.9, 0.1, tone)))).toEqual([-22, -34])
}, 60_000)

test('a song lies as low when it comes later, below a film that was joined from scenes that speak', async () => {
	const film = async (assetUrls: string[], wired = {}) =>
		(await merge({ mode: 'concat', outKind: 'video', ratio: '16:9', assetUrls, ...wired })).assetUrl
	const silent = clip('scene.mp4', { size: '64x36', fps: 24, seconds: 0.5 })
	const voiceUrls = [assetUrlOf(makeTone(join(assetsDir, 'said.wav'), { tone: 600, seconds: 0.4 }))]
	const soundUrls = [assetUrlOf(makeTone(join(assetsDir, 'later.wav'), { tone: 5000, seconds: 9 }))]
	const songIn = async (url: string) => Math.round(loudness(assetPathOf(url)!, 0.1, 0.2, 5000))

	const speaking = await film([silent], { voiceUrls })
	// The silent scene comes first, so no voice is heard where the song is measured. The song can
	// be low there only if the film is still known to be spoken after two merges.
	const whole = await film([silent, speaking])
	expect(await songIn(await film([whole], { soundUrls }))).toBe(
		await songIn(await film([silent], { voiceUrls, soundUrls })),
	)
	// Without voices the song keeps its full strength.
	expect(await songIn(await film([silent], { soundUrls }))).toBe(-22)
}, 60_000)

test('a long list becomes one film where few files may be open at once, its sound in step with the picture', async () => {
	// With at most 80 open files, one ffmpeg can't read all 120 clips at once.
	useFfmpeg('ulimit -n 80')
	const silent = clip('silent.mp4', { size: '64x36', fps: 30, seconds: 0.2 })
	const short = clip('short.mp4', { size: '800x800', fps: 30, seconds: 0.2, tone: 440 })
	const assetUrls = Array.from({ length: 120 }, (_, index) => (index === 100 ? short : silent))
	const { path, skipped } = await merge({ mode: 'concat', outKind: 'video', ratio: '16:9', assetUrls })
	expect(skipped).toEqual([])
	// 800 is the short side of the sharpest clip, and 800 * 16 / 9 gives 1422. The length is 120 *
	// 0.2 seconds.
	expect(await probeFile(path)).toMatchObject({ width: 1422, height: 800, durationSec: expect.closeTo(24, 1), fps: 30 })
	// The clip with the tone plays from 20 to 20.2. Small errors in each of the 100 clips before
	// it would add up and move the tone out of step.
	expect([19.7, 20.02, 20.25].map((second) => loudness(path, second, 0.15) > -50)).toEqual([false, true, false])
}, 60_000)

test('pictures and films share a grid, each in its cell', async () => {
	const picture = async (background: string, width: number, height: number) => {
		const bytes = await sharp({ create: { width, height, channels: 3, background } })
			.png()
			.toBuffer()
		return (await storeGeneratedAsset(bytes, 'image/png')).assetUrl
	}
	// The blue film's picture starts 0.2 seconds late, so there is no frame at its very beginning.
	const assetUrls = [
		await picture('red', 300, 100),
		await picture('lime', 100, 300),
		assetUrlOf(
			delay(
				'picture',
				makeClip(join(assetsDir, 'blue.mp4'), { size: '64x64', fps: 10, seconds: 0.5, colour: 'blue', tone: 440 }),
				0.2,
			),
		),
	]
	const colours = async (request: object) => {
		const { path } = await merge({ mode: 'grid', outKind: 'image', ratio: '1:1', assetUrls, ...request })
		const { data, info } = await sharp(path).raw().toBuffer({ resolveWithObject: true })
		// Three bytes make a pixel. Each channel counts only as on or off, so small changes of
		// colour don't matter.
		const at = (x: number, y: number) => [...data.subarray(3 * (y * info.width + x)).subarray(0, 3)].map((c) => c > 127)
		return { info, at }
	}
	const square = await colours({})
	// Three pictures get two columns and two rows: 512 + 8 + 512 = 1032. The fourth cell stays
	// black.
	expect(square.info).toMatchObject({ width: 1032, height: 1032 })
	const [red, green, blue, black] = [
		[true, false, false],
		[false, true, false],
		[false, false, true],
		[false, false, false],
	]
	expect([square.at(250, 250), square.at(770, 250), square.at(250, 770), square.at(770, 770)]).toEqual([
		red,
		green,
		blue,
		black,
	])
	// The picture reaches from edge to edge, and not beyond.
	expect([square.at(5, 250), square.at(506, 250), square.at(250, 150)]).toEqual([red, red, black])

	// The grid is too small for three pictures, so it becomes larger.
	const column = await colours({ cols: 1, rows: 2, number: true })
	// Three rows instead of the two asked for: 3 * 512 + 2 * 8 = 1552.
	expect(column.info).toMatchObject({ width: 512, height: 1552 })
	expect(column.at(250, 1300)).toEqual(blue)
	// The red picture begins only at about y = 171 in its cell, so white at y = 40 must come from
	// the number.
	const corner = Array.from({ length: 50 }, (_, offset) => column.at(10 + offset, 40))
	expect(corner).toContainEqual([true, true, true])
})

test('photos stand upright in a grid and keep their colours, and of an animation the first frame is shown', async () => {
	const red = [220, 20, 20]
	const plain = (width: number, [r, g, b] = red) =>
		sharp({ create: { width, height: 300, channels: 3, background: { r, g, b } } })
	// The left half is black and the right half red. Orientation 6 asks for a quarter turn
	// clockwise, which brings the red to the bottom.
	const lying = sharp(await plain(200).extend({ left: 200, background: 'black' }).png().toBuffer())
	const frames = [await plain(300).png().toBuffer(), await plain(300, [20, 20, 220]).png().toBuffer()]
	const photos: [Sharp, string][] = [
		[plain(300).png(), 'image/png'],
		[plain(300).jpeg(), 'image/jpeg'],
		[lying.withMetadata({ orientation: 6 }).withIccProfile('p3').jpeg(), 'image/jpeg'],
		[sharp(frames, { join: { animated: true } }).webp(), 'image/webp'],
	]
	const stored = photos.map(async ([photo, type]) => await storeGeneratedAsset(await photo.toBuffer(), type))
	const assetUrls = (await Promise.all(stored)).map(({ assetUrl }) => assetUrl)
	const { path } = await merge({ mode: 'grid', outKind: 'image', ratio: '1:1', assetUrls, cols: 4, rows: 1 })
	const { data, info } = await sharp(path).raw().toBuffer({ resolveWithObject: true })
	for (const cell of assetUrls.keys()) {
		// A point in the lower left of each cell. The turned photo is red there, but would be
		// black if it were left lying or turned the other way.
		const colour = data.subarray(3 * (400 * info.width + 520 * cell + 150))
		for (const [channel, value] of red.entries()) expect(Math.abs(colour[channel]! - value)).toBeLessThanOrEqual(5)
	}
})

test('a cancelled merge ends at once and leaves nothing', async () => {
	// Long enough that the merge is still running when it is cancelled.
	const assetUrl = clip('long.mp4', { size: '64x36', fps: 1, seconds: 3000 })
	const before = readdirSync(assetsDir)
	const jobId = crypto.randomUUID()
	const merging = merge({ jobId, mode: 'concat', outKind: 'video', ratio: '9:16', assetUrls: [assetUrl, assetUrl] })
	// Waits for the rejection from the start, so that it isn't reported as unhandled when the job
	// is cancelled.
	const refused = expect(merging).rejects.toThrow('Cancelled by user')
	// Cancels only once ffmpeg runs, because the test is about stopping a running program.
	await vi.waitFor(() => expect(ffmpegsOn(workDir)).toHaveLength(1), 10_000)
	await jobEngine.cancel(jobId)
	await refused
	expect(ffmpegsOn(workDir)).toEqual([])
	expect(await jobStore.get(jobId)).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
	expect([readdirSync(assetsDir), readdirSync(workDir)]).toEqual([before, []])
})
