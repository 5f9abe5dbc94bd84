/*
 * Runs the video tools by name through one `SessionTools`, on short clips that are made for the
 * tests. Covered are accepted and refused arguments, the frames that agents get to see, repeated
 * failures of checks, and cancelling. All tests share the session and no new turn is started, so
 * used steps and failed checks carry over from one test to the next. Emitted events gather in one
 * list, which has to be emptied before a test looks at its own.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { beforeAll, expect, test, vi } from 'vitest'
import type { AgentEvent } from '#shared'
import { makeClip, makeScreenRecording } from '../../../../../tests/clips'
import { assetsDir, userDataDir } from '../../../../core/paths'
import { SessionTools } from '../sessionTools'

const wide = join(assetsDir, 'wide.mp4')
const events: AgentEvent[] = []
const cancelTurn = vi.fn()
const tools = new SessionTools({
	...{ sessionId: 's', canvasId: 'c', cwd: userDataDir, cancelTurn },
	emit: (event) => events.push(event),
	isOver: () => false,
	mayOrder: async () => true,
})
const run = (name: string, input: object, signal = new AbortController().signal) => tools.run(name, input, signal)

beforeAll(() => {
	mkdirSync(assetsDir, { recursive: true })
	vi.stubEnv('SHELL', '')
	// Later cases depend on these numbers: a crop from 750 with a width of 100 exceeds 800 pixels,
	// an end at 2.1 s exceeds 2 s, and the tone gives the clip its sound.
	makeClip(wide, { size: '800x450', fps: 10, seconds: 2, tone: 440 })
	// Vitest runs the function that `beforeAll` returns once the tests are over.
	return () => vi.unstubAllEnvs()
})

const subtitles = 'WEBVTT\n\n00:00.000 --> 00:02.000\nHello\n'

// Two cases sit on an edge: an `endSec` of 2.0005 is half a millisecond past the end and is still
// accepted, and a crop that is 101 pixels wide comes out 100 wide.
test.each<[name: string, input: object, made: object]>([
	['probe', {}, { width: 800, hasAudio: true }],
	['trim', { startSec: 0.5, endSec: 2.0005 }, { mediaType: 'video', probe: { width: 800 } }],
	['crop', { x: 0, y: 0, w: 101, h: 50, expect: { width: 100 } }, { checksOk: true, checkDetail: '' }],
	['concat', { assetUrl: undefined, assetUrls: [wide, wide], expect: { durationSec: 4 } }, { checksOk: true }],
	['overlay_subtitle', { subtitleText: subtitles, expect: { hasAudio: true } }, { checksOk: true }],
	['mix_audio', { audioUrl: wide }, { mediaType: 'video' }],
	['audio_split', {}, { mediaType: 'audio', assetUrl: expect.any(String) }],
])('%s works on a clip', async (name, input, made) => {
	// The case's input is spread last, so `assetUrl: undefined` removes the default clip for
	// `concat`, which takes a list instead.
	expect(await run(name, { assetUrl: wide, ...input })).toMatchObject({ ok: true, result: made })
})

// The first `trim` case makes three mistakes in one call: `startSec` is missing, `endSec` is no
// number and `start` is unknown. The answer has to name all three.
test.each<[name: string, input: object, error: string]>([
	['audio_split', { assetUrl: ' ' }, 'assetUrl is required (a canvas asset URL)'],
	['trim', { start: 0, endSec: 'soon' }, expect.stringMatching(/startSec: .+; endSec: .+; .*"start"/)],
	['trim', { startSec: 0, endSec: 2.1 }, "endSec 2.1s is past the clip's end (2s)"],
	['crop', { x: 750, y: 0, w: 100, h: 50 }, 'crop box exceeds the frame width (800px)'],
	['concat', { assetUrl: undefined, assetUrls: [wide, ' '] }, 'assetUrls must list at least two canvas asset URLs'],
	[
		'overlay_subtitle',
		{ subtitleText: 'Once upon a time' },
		"subtitleText does not look like SRT/ASS/VTT — start with '1', '[Script Info]' or 'WEBVTT'",
	],
	['mix_audio', { audioUrl: wide, volume: 5 }, 'volume must be between 0 and 4'],
	['extract_frames', { timestamps: [99] }, 'no usable timestamps inside the clip'],
])('%s refuses %j', async (name, input, error) => {
	expect(await run(name, { assetUrl: wide, ...input })).toEqual({ ok: false, error })
})

/** The width of a PNG picture. */
const widthOf = (base64 = '') => Buffer.from(base64, 'base64').readUInt32BE(16)

test('agents look at frames, also at the very last one, in a size that they can be sent', async () => {
	// -1 and 99 are dropped as outside the clip. 2 is its exact end, where no frame begins: at 10
	// frames per second the last one starts at 1.9 s. A picture must come back all the same.
	const { result, images } = await run('extract_frames', { assetUrl: wide, timestamps: [-1, 0, 2, 99] })
	expect(result?.frames).toEqual([0, 2].map((sec) => ({ sec, mimeType: 'image/png' })))
	expect(images?.map(({ dataBase64 }) => widthOf(dataBase64))).toEqual([768, 768])
	// The count of 10 is cut to 6, so the 2 s fall into parts of a third of a second, and the
	// middle of each is expected.
	const six = await run('extract_frames', { assetUrl: wide, count: 10 })
	expect(six.result?.frames).toMatchObject([0.167, 0.5, 0.833, 1.167, 1.5, 1.833].map((sec) => ({ sec })))
})

test('agents see what a screen recording shows at a time, not what comes next', async () => {
	const assetUrl = makeScreenRecording(join(assetsDir, 'screen.mp4'))
	const { images = [] } = await run('extract_frames', { assetUrl, timestamps: [2, 7.9, 8.5] })
	const stats = await Promise.all(images.map(({ dataBase64 }) => sharp(Buffer.from(dataBase64, 'base64')).stats()))
	// Brightness tells the frames apart, with a mean above 127 of 255 as bright. The frame for 7.9
	// s must still be dark, so a tool that took the next frame instead of the current one would
	// fail here.
	expect(stats.map(({ channels }) => channels[0]!.mean > 127)).toEqual([false, false, true])
})

test('a list of other files is no clip', async () => {
	const list = join(assetsDir, 'list.mp4')
	// This is a playlist under the name of a clip. The clip that it points to exists, so the
	// refusal can't come from a missing file.
	writeFileSync(list, `#EXTM3U\n#EXTINF:2,\nfile://${wide}\n#EXT-X-ENDLIST\n`)
	for (const name of ['probe', 'extract_frames', 'audio_split'])
		expect(await run(name, { assetUrl: list })).toMatchObject({
			ok: false,
			error: 'This file is no picture, film or sound that can be read',
		})
})

test('results that keep failing their checks are refused, each clip for itself', async () => {
	// Failed checks are counted by tool and asset URL. A clip of its own keeps the failures here
	// away from `wide`.
	const copy = makeClip(join(assetsDir, 'copy.mp4'), { size: '64x64', fps: 24, seconds: 1 })
	// Half a second can't last 9 s, so the check fails each time although the cut itself works.
	const cut = (assetUrl: string) => run('trim', { assetUrl, startSec: 0, endSec: 0.5, expect: { durationSec: 9 } })
	events.length = 0
	for (let attempt = 0; attempt < 3; attempt++) expect((await cut(copy)).result).toMatchObject({ checksOk: false })
	expect(await cut(copy)).toMatchObject({ ok: false, error: expect.stringContaining('Refused: trim already failed') })
	const exhausted = events.map((event) => event.type === 'checks' && event.exhausted)
	// Two failures are allowed. The third still returns its result but is marked as exhausted, and
	// the fourth call is refused before the tool runs, which emits one more exhausted event.
	expect(exhausted).toEqual([undefined, undefined, true, true])
	// This cut fails its check too, but that leaves `ok` true, and the count for `wide` has only
	// begun.
	expect(await cut(wide)).toMatchObject({ ok: true })
})

test('a cancelled call ends at once', async () => {
	const call = new AbortController()
	// Joining sixty clips has to take longer than the 500 ms before the abort, or the call would
	// succeed.
	const joining = run('concat', { assetUrls: Array.from({ length: 60 }, () => wide) }, call.signal)
	setTimeout(() => call.abort(), 500)
	expect(await joining).toMatchObject({ ok: false })
})
