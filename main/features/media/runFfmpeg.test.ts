import { chmodSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { ffmpegsOn } from '../../../tests/clips'
import { userDataDir } from '../../core/paths'
import { forgetUserEnv } from '../../core/userPath'
import { runFfmpeg } from './runFfmpeg'

test('a full disk is named as the reason', async () => {
	const args = ['-f', 'lavfi', '-i', 'sine=duration=1', '-f', 'wav', '-y', '/dev/full']
	await expect(runFfmpeg(args)).rejects.toMatchObject({ reason: { name: 'diskFull' } })
})

test('an ffmpeg that does nothing any more is given up', async () => {
	for (const name of ['ffmpeg', 'ffprobe']) {
		writeFileSync(join(userDataDir, name), '#!/bin/sh\nsleep 60\n')
		chmodSync(join(userDataDir, name), 0o755)
	}
	vi.stubEnv('SHELL', '')
	vi.stubEnv('PATH', `${userDataDir}:${process.env.PATH}`)
	forgetUserEnv()
	vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
	// Has a unique path, because other tests may run ffmpeg at the same time.
	const film = join(userDataDir, 'film.mp4')
	const failed = expect(runFfmpeg(['-i', film])).rejects.toThrow('ffmpeg has made no progress for 5 min')
	await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1))
	vi.advanceTimersByTime(5 * 60_000)
	await failed
	expect(ffmpegsOn(film)).toEqual([])
	vi.useRealTimers()
	vi.unstubAllEnvs()
})
