import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { appDir } from './core/appDir'
import { appVersion } from './core/appVersion'
import { LAUNCH_VARIABLE, type Launch } from './core/launch'
import { byAge, folderOf, markOf, unpackedVersions } from './features/update/versions'

/*
 * The program that the app's icon and links start. It runs the newest version that works. Updates never replace this
 * program, so it has to start versions that are years newer. These must keep what it relies on: the form of version
 * numbers, `node` and `start.mjs` in the version's folder, the message of `tellLauncher`, and the file of `markOf`.
 */

/** All versions on this computer with the newest first, including the one that was installed. */
function findVersions(): string[] {
	const unpacked = unpackedVersions().filter((version) => version !== appVersion)
	return [...unpacked, appVersion].sort(byAge)
}

/**
 * The path of a file that exists while a launcher tries a version that has never worked before. The file holds the id
 * of the launcher's process.
 */
const starterOf = (version: string): string => join(folderOf(version), 'starter')

/**
 * Whether an earlier launcher ended while it waited for this version, for example because no window appeared and the
 * user switched the computer off.
 */
function hasHung(version: string): boolean {
	let starter: string
	try {
		starter = readFileSync(starterOf(version), 'utf8')
	} catch {
		return false
	}
	try {
		process.kill(Number(starter), 0)
		return false
	} catch {
		return true
	}
}

/** Writes the file that `starterOf` names, unless this version has worked before. The returned function deletes it. */
function noteStart(version: string): () => void {
	if (existsSync(markOf(version))) return () => {}
	try {
		writeFileSync(starterOf(version), `${process.pid}`, { flag: 'wx' })
		return () => rmSync(starterOf(version), { force: true })
	} catch {
		// The installed version has no folder in `versions/`, or another launcher is trying this version too.
		return () => {}
	}
}

type Outcome = 'stands' | 'has ended' | 'cannot run'

/**
 * Starts a version and waits until it reports its start or ends. The exit code isn't checked, because even an empty
 * script exits with 0.
 */
function start(version: string, launch: Launch): Promise<Outcome> {
	const folder = version === appVersion ? appDir : folderOf(version)
	const node = join(folder, 'node')
	const isWindows = process.platform === 'win32'
	// On Windows, the launcher's console closes when the launcher ends, so the app can't write there.
	const stream = isWindows ? 'ignore' : 'inherit'
	const child = spawn(node, [join(folder, 'start.mjs'), ...process.argv.slice(2)], {
		env: { ...process.env, [LAUNCH_VARIABLE]: JSON.stringify(launch) },
		stdio: [stream, stream, stream, 'ipc'],
		// On Windows, the app would otherwise end together with the launcher.
		detached: isWindows,
	})
	return new Promise((resolve) => {
		child.once('message', () => resolve('stands'))
		child.once('exit', () => resolve(canRun(node) ? 'has ended' : 'cannot run'))
		child.once('error', () => resolve('cannot run'))
	})
}

/**
 * Whether this `node` runs here. A data folder that was copied from another kind of computer holds one that doesn't.
 * Starting that gives no error, because the system runs such a file as a shell script.
 */
function canRun(node: string): boolean {
	const { stdout } = spawnSync(node, ['--version'], { encoding: 'utf8', timeout: 10_000 })
	return /^v\d/.test(stdout ?? '')
}

async function startNewest(): Promise<boolean> {
	const command = [process.execPath, fileURLToPath(import.meta.url)]
	let failed: string | undefined
	for (const version of findVersions()) {
		if (hasHung(version)) {
			failed ??= version
			continue
		}
		const forgetStart = noteStart(version)
		const outcome = await start(version, { command, failed })
		forgetStart()
		if (outcome === 'stands') return true
		// This version has worked before. An older one would probably fail for the same reason, and may not understand data
		// that this one has written.
		if (outcome === 'has ended' && existsSync(markOf(version))) return false
		failed ??= version
	}
	return false
}

process.exit((await startNewest()) ? 0 : 1)
