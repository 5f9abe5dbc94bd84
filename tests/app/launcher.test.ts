/*
 * Runs the built launcher on made-up version folders and checks which versions it starts, and in
 * what order. Each start appends a note to one file, which is compared as a whole. The last test
 * goes the other way: an app that finds a newer version calls the launcher command it was given.
 */
import { spawnSync } from 'node:child_process'
import { cpSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { newUserData, spawnApp } from './startApp'

const root = join(import.meta.dirname, '../..')

/** A version of the app that only writes down its name, and which newer version has failed. */
const NOTE = `import { appendFileSync } from 'node:fs'
const { failed = '' } = JSON.parse(process.env.VELLORA_LAUNCH)
appendFileSync(process.argv[2], import.meta.dirname.split('/').at(-1) + failed + ' ')
`

test.each([
	['the newest of them', { '9.0.0-beta.10': 'stands', '9.0.0-beta.9': 'stands' }, '9.0.0-beta.10 '],
	['the installed one, when it is newer', { '0.0.9': 'stands' }, 'app '],
	['the one before, when the newest ends without a word', { '9.1.0': 'ends', '9.0.0': 'stands' }, '9.1.0 9.0.09.1.0 '],
	['the one before, when the newest has no Node.js', { '9.1.0': 'is empty', '9.0.0': 'stands' }, '9.0.09.1.0 '],
	['no older one, when the newest has worked before', { '9.1.0': 'ends', 'worked-9.1.0': 'is empty' }, '9.1.0 '],
	[
		'an older one, when a folder that worked has lost its Node.js',
		{ '9.1.0': 'is empty', 'worked-9.1.0': 'is empty' },
		'app9.1.0 ',
	],
	[
		'the installed one, when the data folder comes from another kind of computer',
		{ '9.1.0': 'is foreign', 'worked-9.1.0': 'is empty' },
		'app9.1.0 ',
	],
	['the installed one, when nobody can read the others', { '.': 'is no folder' }, 'app '],
	['the one before, when the newest hung until the computer was switched off', { '9.1.0': 'has hung' }, 'app9.1.0 '],
	['none that is still being unpacked', { '.9.1.0.part': 'stands' }, 'app '],
])('the icon starts %s', (_what, versions, started) => {
	const folder = newUserData()
	const make = (path: string, does: string) => {
		// The name `.` leads to `versions` itself, so a file stands where the folder should be.
		if (does === 'is no folder') return writeFileSync(path, '')
		mkdirSync(path, { recursive: true })
		if (does === 'is empty') return
		// The pid of a process that has already ended, as after a switch-off.
		if (does === 'has hung') writeFileSync(join(path, 'starter'), `${spawnSync('true').pid}`)
		// The first bytes of a program for macOS.
		const foreign = does === 'is foreign' && Buffer.from('cffaedfe0c000001', 'hex')
		writeFileSync(join(path, 'node'), foreign || `#!/bin/sh\nexec '${process.execPath}' "$@"\n`, { mode: 0o755 })
		// The message to the parent process is what tells a version that stands from one that
		// ends: the latter leaves its note and exits without it.
		writeFileSync(join(path, 'start.mjs'), NOTE + (does === 'stands' ? 'process.send("started")' : ''))
	}
	const app = join(folder, 'app')
	make(app, 'stands')
	cpSync(join(root, 'dist/launcher'), join(app, 'dist/launcher'), { recursive: true })
	for (const [name, does] of Object.entries(versions)) make(join(folder, 'versions', name), does)
	const notes = join(folder, 'notes')
	const env = { ...process.env, VELLORA_USER_DATA: folder }
	spawnSync(process.execPath, [join(app, 'dist/launcher/launcher.js'), notes], { env })
	expect(existsSync(notes) && readFileSync(notes, 'utf8')).toBe(started)
})

test('a version that was chosen while a newer one was being unpacked has the icon choose again, with its link', async () => {
	const userData = newUserData()
	mkdirSync(join(userData, 'versions/9.0.0'), { recursive: true })
	const launcher = join(userData, 'launcher')
	writeFileSync(launcher, `#!/bin/sh\necho "$@" > '${launcher}.args'\n`, { mode: 0o755 })
	const env = { VELLORA_LAUNCH: JSON.stringify({ command: [launcher, 'start'] }) }
	expect(await spawnApp({ userData, env, args: ['vellora://open'] }).exit).toBe(0)
	// The launcher may write its file after the app has ended, so the read is tried again.
	await vi.waitFor(() => expect(readFileSync(`${launcher}.args`, 'utf8')).toBe('start vellora://open\n'))
})
