/*
 * Runs the set-up code in child processes whose PATH begins with a folder of small fake shell
 * programs, so that no real package gets installed. What the fake `sudo`, `sleep`, `apt-get` and
 * `npm` do, and the files they leave behind, bring about the case under test. The tests then judge
 * by output, exit status and files. Their folders are made inside `VELLORA_USER_DATA`, which has
 * to be set.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { cpSync, existsSync, mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

/**
 * `runApt` tells a lock from other errors by the words “Could not get lock”, so this text has to
 * contain them.
 */
const LOCKED = 'E: Could not get lock /var/lib/apt/lists/lock. It is held by process 1 (unattended-upgr)'

/** Copies Node.js to a folder without npm. A fetched Node.js would use the npm beside it, and not that of the test. */
function copyOfNode(): string {
	const copy = join(process.env.VELLORA_USER_DATA!, 'node')
	cpSync(process.execPath, copy)
	return copy
}

test('set-up waits while something else installs, and gives up at any other error of apt', () => {
	const programs = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'bin-'))
	const program = (name: string, script: string) =>
		writeFileSync(join(programs, name), `#!/bin/sh\ncd ${programs}\n${script}\n`, { mode: 0o755 })
	// Drops the `-n` and runs the rest, so `sudo -n true` succeeds and the longer call reaches the
	// fake `apt-get`.
	program('sudo', 'shift; exec "$@"')
	// Ends at once, and leaves a file that lifts the lock for the next try.
	program('sleep', 'touch has-waited')
	// In `-qq install -y --no-install-recommends known`, `$2` is `install` and `$5` the package.
	// Another package fails without a word about a lock, so `runApt` gives up at once.
	program('apt-get', `[ -e has-waited ] || { echo '${LOCKED}' >&2; exit 100; }\n[ $2 = update ] || [ $5 = known ]`)
	const script = `import('./setup.mjs').then((setup) => {
		for (const name of ['known', 'unknown']) console.log(name, setup.installWithApt([name]))
	})`
	const env = { ...process.env, PATH: `${programs}:${process.env.PATH}` }
	const output = execFileSync(process.execPath, ['-e', script], {
		cwd: import.meta.dirname,
		env,
		encoding: 'utf8',
		stdio: 'pipe',
	})
	expect(output.match(/^.* (true|false)$/gm)).toEqual(['known true', 'unknown false'])
})

test('a clone that borrows the packages of another gets its own, and the other keeps them', () => {
	const folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'clones-'))
	const clone = join(folder, 'clone')
	for (const path of ['lent', 'clone/scripts', 'programs']) mkdirSync(join(folder, path), { recursive: true })
	writeFileSync(join(folder, 'lent/package'), '')
	symlinkSync('../lent', join(clone, 'node_modules'))
	writeFileSync(join(clone, 'package-lock.json'), '')
	for (const script of ['setup.mjs', 'newerNode.mjs']) {
		cpSync(join(import.meta.dirname, script), join(clone, 'scripts', script))
	}
	const program = (name: string, script: string) =>
		writeFileSync(join(folder, 'programs', name), `#!/bin/sh\n${script}\n`, { mode: 0o755 })
	// Empties the folder as `npm ci` would. If the link were still there, this would delete
	// `lent/package`.
	program('npm', 'rm -rf node_modules/*; mkdir -p node_modules')
	program('apt-get', 'exit 1')
	const env = { ...process.env, PATH: `${join(folder, 'programs')}:${process.env.PATH}` }
	const script = "import('./scripts/setup.mjs').then((setup) => setup.setUp())"
	execFileSync(copyOfNode(), ['-e', script], { cwd: clone, env, stdio: 'pipe' })
	expect(existsSync(join(folder, 'lent/package'))).toBe(true)
	expect(existsSync(join(clone, 'node_modules/.installed-from'))).toBe(true)
})

test.each([
	['a killed installation', `node_modules/node-${process.platform}-${process.arch}/bin/node`],
	['two installations at the same time', 'node_modules/.is-complete'],
])('an old Node.js runs the script again with a newer one, which is fetched whole after %s', (_what, left) => {
	const folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'old-node-'))
	const program = (path: string, script: string) => {
		mkdirSync(dirname(join(folder, path)), { recursive: true })
		writeFileSync(join(folder, path), `#!/bin/sh\n${script}\n`, { mode: 0o755 })
	}
	program(join('.node/22.23.3', left), '')
	// Succeeds silently for `--version`. Otherwise it prints its arguments and exits with 7, which
	// shows that the status is passed on.
	program('newer', '[ "$1" = --version ] || { echo runs "$@"; exit 7; }')
	// The plain `mkdir node_modules` fails if a leftover folder is in the way, and then nothing is
	// copied.
	program(
		'programs/npm',
		`for name; do case $name in node-*@*)
			mkdir node_modules && mkdir -p "node_modules/\${name%@*}/bin" && cp ../../newer "node_modules/\${name%@*}/bin/node"
		esac; done`,
	)
	writeFileSync(
		join(folder, 'start.mjs'),
		`const { runWithNewerNode } = await import(${JSON.stringify(join(import.meta.dirname, 'newerNode.mjs'))})
		await runWithNewerNode(${JSON.stringify(folder)})`,
	)
	const env = { ...process.env, PATH: `${join(folder, 'programs')}:${process.env.PATH}` }
	// Makes the running Node.js claim to be 20.19.0. `--import` loads this before `start.mjs`.
	const old = "Object.defineProperty(process, 'versions', { value: { node: '20.19.0', napi: '9' } })"
	const args = [`--import=data:text/javascript,${old}`, join(folder, 'start.mjs'), 'film.json']
	const node = copyOfNode()
	const start = () => spawnSync(node, args, { env, encoding: 'utf8' })
	const runs = `runs ${join(folder, 'start.mjs')} film.json\n`
	// The first start fetches in spite of the leftover. The second finds the result, so it prints
	// no “Fetching”.
	expect(start()).toMatchObject({ status: 7, stdout: expect.stringMatching(`^Fetching .*\n${runs}$`) })
	expect(start()).toMatchObject({ status: 7, stdout: runs })
})
