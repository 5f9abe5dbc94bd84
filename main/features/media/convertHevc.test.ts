/*
 * Makes short real films, hands them to `convertHevc` and reads the codec of what comes back. Two
 * tests cover a file and an ffmpeg with which no copy can be made, where the answer must be
 * `undefined`. PATH stays replaced from the last test until the file ends, so a test added below
 * it would get the failing ffmpeg too.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test, vi } from 'vitest'
import { h265, makeClip, pathWithFfmpeg } from '../../../tests/clips'
import { assetsDir, userDataDir } from '../../core/paths'
import { forgetUserEnv } from '../../core/userPath'
import { isHevc } from '../jobs/convertFetched'
import { convertHevc } from './convertHevc'
import { probeMedia } from './ffprobe'

const clip = { size: '64x36', fps: 24, seconds: 0.5 }
const { signal } = new AbortController()

beforeAll(() => {
	mkdirSync(assetsDir, { recursive: true })
	vi.stubEnv('SHELL', '')
	return () => vi.unstubAllEnvs()
})

// The second film has no tone, so `hasAudio` must be false: the `?` in `0:a:0?` lets films without
// sound through.
test.each<[format: string, tone?: number]>([['hvc1', 440], ['hev1']])(
	'a film in H.265 (%s) gets a copy in H.264',
	async (format, tone) => {
		const path = makeClip(join(assetsDir, `${format}.mp4`), { ...clip, tone, more: h265(format) })
		expect(isHevc(readFileSync(path))).toBe(true)
		const copy = await convertHevc(path, signal)
		expect(isHevc(readFileSync(copy!.path))).toBe(false)
		expect(await probeMedia(copy!.path)).toMatchObject({ vcodec: 'h264', width: 64, fps: 24, hasAudio: Boolean(tone) })
	},
)

test('a “film” that is a list of other files gets none of them', async () => {
	makeClip(join(assetsDir, 'own.mp4'), clip)
	const path = join(assetsDir, 'list.mp4')
	// The listed film exists, so the refusal comes from `-f mp4`, which keeps ffmpeg from reading
	// this text as a list.
	writeFileSync(path, 'ffconcat version 1.0\nfile own.mp4\n')
	expect(await convertHevc(path, signal)).toBeUndefined()
})

test('where ffmpeg can’t read H.265 the film stays as it is', async () => {
	const path = makeClip(join(assetsDir, 'film.mp4'), { ...clip, more: h265('hvc1') })
	vi.stubEnv('PATH', pathWithFfmpeg(join(userDataDir, 'programs'), 'exit 1'))
	forgetUserEnv()
	const before = readdirSync(assetsDir)
	expect(await convertHevc(path, signal)).toBeUndefined()
	// A failed conversion must not leave a half-written copy behind.
	expect(readdirSync(assetsDir)).toEqual(before)
})
