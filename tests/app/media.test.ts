/*
 * Tests how the app looks for ffmpeg and what becomes of a running merge when it quits. Two
 * helpers build the search path: one folder links the system's programs without ffmpeg, the other
 * holds an ffmpeg that fails whenever it runs. The first test offers nothing else, the second a
 * login shell that also knows the real one.
 */
import { chmodSync, mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect, test, vi } from 'vitest'
import { ffmpegsOn, makeClip } from '../clips'
import { call } from './pageSteps'
import { newUserData, startApp } from './startApp'

/** Makes a folder with all programs but ffmpeg. An app that is started by its icon may only find such a PATH. */
function programsWithoutFfmpeg(folder: string): string {
	mkdirSync(folder)
	for (const name of readdirSync('/usr/bin')) {
		// The pattern is anchored at both ends, so just ffmpeg and ffprobe are left out and other
		// names starting with "ff" stay.
		if (!/^ff(mpeg|probe)$/.test(name)) symlinkSync(`/usr/bin/${name}`, join(folder, name))
	}
	return folder
}

/** Makes a folder like the one with the programs of snaps, which can't open the app's data. */
function snapsWithFfmpeg(folder: string): string {
	const snaps = join(folder, 'snap/bin')
	mkdirSync(snaps, { recursive: true })
	// These exist and may be executed, but exit with 1. Looking for a file of that name is
	// therefore not enough to find a working ffmpeg.
	for (const name of ['ffmpeg', 'ffprobe']) writeFileSync(join(snaps, name), '#!/bin/sh\nexit 1\n', { mode: 0o755 })
	return snaps
}

test('without ffmpeg the app says how to install it', async () => {
	const folder = newUserData()
	const PATH = `${snapsWithFfmpeg(folder)}:${programsWithoutFfmpeg(join(folder, 'bin'))}`
	// An empty SHELL leaves no login shell to ask for a longer PATH.
	const app = await startApp({ env: { PATH, SHELL: '' } })
	const page = await app.page()
	const answer = { available: false, reason: 'ffmpeg not found on PATH', installHint: 'apt-get install ffmpeg' }
	expect(await call(page, 'merge.available')).toEqual(answer)
	const request = { mode: 'concat', outKind: 'video', ratio: '1:1', assetUrls: ['vellora-asset://asset/a.mp4'] }
	await expect(call(page, 'merge.gridMerge', request)).rejects.toThrow('ffmpeg not found on PATH')
})

test('started from an icon, the app finds the ffmpeg of the login shell; quitting ends what that makes', async () => {
	const folder = newUserData()
	const PATH = programsWithoutFfmpeg(join(folder, 'bin'))
	const SHELL = join(folder, 'shell')
	// Stands in for the login shell: its second argument is the command, which runs with the
	// broken ffmpeg first on the PATH and /usr/bin last. The app has to pass over the first to
	// reach the working one.
	writeFileSync(SHELL, `#!/bin/sh\nPATH="${snapsWithFfmpeg(folder)}:$PATH:/usr/bin" exec /bin/sh -c "$2"\n`)
	chmodSync(SHELL, 0o755)
	const app = await startApp({ env: { PATH, SHELL } })
	const page = await app.page()
	expect(await call(page, 'merge.available')).toMatchObject({ available: true, version: expect.any(String) })

	// At one frame a second this is 3000 tiny frames: quick to make, yet long enough for the merge
	// to be still running at the quit.
	const filePath = makeClip(join(folder, 'long.mp4'), { size: '64x36', fps: 1, seconds: 3000 })
	const { assetUrl } = await call<{ assetUrl: string }>(page, 'assets.ingestPath', { filePath, mimeType: 'video/mp4' })
	const request = { mode: 'concat', outKind: 'video', ratio: '1:1', assetUrls: [assetUrl] }
	// Not awaited, because the app quits before the merge ends. The empty catch keeps the expected
	// rejection from failing the test run.
	call(page, 'merge.gridMerge', request).catch(() => {})
	await vi.waitFor(() => expect(ffmpegsOn(app.userData)).toHaveLength(1), 15_000)
	expect(await app.quit()).toBe(0)
	expect(ffmpegsOn(app.userData)).toEqual([])
	// The one file left is the ingested clip, so the broken-off merge has left no half-made film.
	expect(readdirSync(join(app.userData, 'assets'))).toHaveLength(1)
	const jobs = new Database(join(app.userData, 'jobs.db')).prepare('SELECT status, error FROM jobs').all()
	expect(jobs).toEqual([{ status: 'failed', error: 'The app closed while this job was running' }])
	expect(app.log()).not.toContain('[fatal]')
})
