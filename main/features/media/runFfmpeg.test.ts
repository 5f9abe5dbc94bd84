/*
 * Runs the real ffmpeg into two failures, a full disk and a stall, and checks how each is
 * reported. It needs a system with `/dev/full` and `mkfifo`.
 */
import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { ffmpegsOn } from '../../../tests/clips'
import { userDataDir } from '../../core/paths'
import { runFfmpeg } from './runFfmpeg'

test('a full disk is named as the reason', async () => {
	const args = ['-f', 'lavfi', '-i', 'sine=duration=1', '-f', 'wav', '-y', '/dev/full']
	await expect(runFfmpeg(args)).rejects.toMatchObject({ reason: { name: 'diskFull' } })
})

test('an ffmpeg that does nothing any more is given up', async () => {
	// ffmpeg waits forever for a pipe that nobody writes to.
	const film = join(userDataDir, 'film.mp4')
	execFileSync('mkfifo', [film])
	vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
	// The rejection is awaited from the start, so it is already handled when the clock jumps.
	const failed = expect(runFfmpeg(['-i', film])).rejects.toThrow('ffmpeg has made no progress for 5 min')
	// The clock may only jump once ffmpeg is running, since it is this process that has to be
	// found stalled and then gone.
	await vi.waitFor(() => expect(ffmpegsOn(film)).toHaveLength(1))
	vi.advanceTimersByTime(5 * 60_000)
	await failed
	expect(ffmpegsOn(film)).toEqual([])
	vi.useRealTimers()
})
