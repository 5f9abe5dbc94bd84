/*
 * Checks the pure rules of the media code, without running ffmpeg or ffprobe: parsing probe
 * output, shaping and laying out grids, quoting paths, cleaning file names, and comparing results
 * with expectations. Probe output is built here as JSON, so each case shows just the fields that
 * matter to it.
 */
import { expect, test } from 'vitest'
import { parseFrameRate, parseProbeOutput } from './ffprobe'
import { gridMergeLayout, gridShape } from './gridLayout'
import { allChecksPass, buildOutputChecks, checksFailureDetail, nextCheckAttempt } from './outputChecks'
import { quoteForFilter } from './quoteForFilter'
import { safeAssetFileName } from './saveAssetAs'

const video = { codec_type: 'video', codec_name: 'h264', width: 1920, height: 1080, r_frame_rate: '30000/1001' }
const probe = (streams: object[], format = {}) => parseProbeOutput(JSON.stringify({ streams, format }))

test('what ffprobe prints becomes the facts of a clip, upright where it is shown so', () => {
	const facts = {
		durationSec: 8.042,
		width: 1920,
		height: 1080,
		fps: 29.97,
		vcodec: 'h264',
		acodec: null,
		hasAudio: false,
	}
	expect(probe([video], { duration: '8.0417' })).toEqual(facts)
	const turned = { ...video, duration: '1', side_data_list: [{}, { rotation: -90 }] }
	// The video stream is found behind the audio one, its own duration serves because the format
	// has none, and the quarter turn swaps width and height.
	expect(probe([{ codec_type: 'audio' }, turned])).toMatchObject({ width: 1080, height: 1920, hasAudio: true })
	expect(() => probe([{ codec_type: 'audio' }])).toThrow('asset has no video stream')
	expect(() => probe([video], { duration: 'N/A' })).toThrow('ffprobe reported no usable duration')
	expect(() => parseProbeOutput('ffprobe: not found')).toThrow('ffprobe returned malformed JSON')
	// A zero denominator, a blank or a missing rate gives 0, not NaN or Infinity.
	expect(['25', '0/0', '1/0', ' ', undefined].map(parseFrameRate)).toEqual([25, 0, 0, 0, 0])
})

// Too small a shape keeps its columns and gains rows: 2 × 2 holds four, so five pictures get 2 ×
// 3. Too large a shape stays as asked.
test.each([
	[5, {}, { cols: 3, rows: 2 }],
	[5, { cols: 5, rows: 1 }, { cols: 5, rows: 1 }],
	[5, { cols: 2, rows: 2 }, { cols: 2, rows: 3 }],
	[5, { cols: 2 }, { cols: 2, rows: 3 }],
	[5, { rows: 2 }, { cols: 3, rows: 2 }],
	[5, { rows: 9 }, { cols: 1, rows: 9 }],
])('a grid for %i pictures, asked for as %j, has room for all: %j', (count, asked, shape) => {
	expect(gridShape(count, asked)).toEqual(shape)
})

test('cells lie eight pixels apart', () => {
	const layout = gridMergeLayout({ cols: 3, rows: 2 }, '16:9')
	// Gaps lie only between cells: 3 × 512 + 2 × 8 = 1552 and 2 × 288 + 8 = 584.
	expect(layout).toMatchObject({ width: 1552, height: 584, cellWidth: 512, cellHeight: 288 })
	// Cell 4 is the second in the second row, so it starts at 512 + 8 and 288 + 8.
	expect(layout.cellOrigin(4)).toEqual({ x: 520, y: 296 })
})

test('names and paths lose what systems and filters would take for their own', () => {
	// The apostrophe first becomes \' for the filter; then the graph's quotes are closed, an
	// escaped apostrophe is added, and they are opened again.
	expect(quoteForFilter("C:\\Mei's\\subs.srt")).toBe(`'C\\:/Mei\\'\\''s/subs.srt'`)
	expect(['a:b\nc', '', '../x', '夜'.repeat(90)].map(safeAssetFileName)).toEqual([
		'a_b_c',
		'asset',
		'.._x',
		'夜'.repeat(80),
	])
})

test('a result is compared with what was expected, and attempts are counted', () => {
	const clip = { durationSec: 5.15, width: 1280, height: 720, fps: 30, vcodec: 'h264', acodec: null, hasAudio: false }
	const check = (expected: object) => buildOutputChecks(clip, expected)
	expect(allChecksPass(check({ durationSec: 5, width: 1280, hasAudio: false }))).toBe(true)
	expect(allChecksPass(check({}))).toBe(false)
	// The 0.15 s that passed above fails at a tolerance of 0.1, and the matching height stays out
	// of the message.
	const failed = check({ durationSec: 5, durationToleranceSec: 0.1, height: 720, hasAudio: true })
	expect(checksFailureDetail(failed)).toBe('duration: expected 5, got 5.15; hasAudio: expected true, got false')
	const attempts = new Map<string, number>()
	expect([1, 2, 3].map(() => nextCheckAttempt(attempts, 'trim').exhausted)).toEqual([false, false, true])
})
