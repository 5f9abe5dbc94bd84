import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { appDir } from './core/appDir'
import { appVersion } from './core/appVersion'
import { LAUNCH_VARIABLE, type Launch } from './core/launch'
import { byAge, folderOf, markOf, unpackedVersions } from './features/update/versions'

/*
 * What icons and links start: a program of its own, as it stays as old as the package and has to start versions of later
 * years. Of those it knows the number, and that `node` in their folder runs `start.mjs`.
 */

/** The newest first, the installed one among them. */
function findVersions(): string[] {
	const unpacked = unpackedVersions().filter((version) => version !== appVersion)
	return [...unpacked, appVersion].sort(byAge)
}

/** In the folder of a version that has never worked: who starts it, for as long as nobody knows what comes of that. */
const starterOf = (version: string): string => join(folderOf(version), 'starter')

/** Its starter went without an answer, as when people switch off a computer on which nothing comes. */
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

/** Returns what takes the note back. */
function noteStart(version: string): () => void {
	if (existsSync(markOf(version))) return () => {}
	try {
		writeFileSync(starterOf(version), `${process.pid}`, { flag: 'wx' })
		return () => rmSync(starterOf(version), { force: true })
	} catch {
		// The installed version has no such folder, or another start waits for this one too.
		return () => {}
	}
}

type Outcome = 'stands' | 'has ended' | 'cannot run'

/** An exit code proves nothing: a program that is empty ends well. */
function start(version: string, launch: Launch): Promise<Outcome> {
	const folder = version === appVersion ? appDir : folderOf(version)
	const node = join(folder, 'node')
	const child = spawn(node, [join(folder, 'start.mjs'), ...process.argv.slice(2)], {
		env: { ...process.env, [LAUNCH_VARIABLE]: JSON.stringify(launch) },
		stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
	})
	return new Promise((resolve) => {
		child.once('message', () => resolve('stands'))
		child.once('exit', () => resolve(canRun(node) ? 'has ended' : 'cannot run'))
		child.once('error', () => resolve('cannot run'))
	})
}

/**
 * A data folder from another kind of computer brings a `node` for that one. The system hands such a file to its shell, which
 * ends as a program does.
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
		// Whatever ends it today would end older ones too, and they may not know its data.
		if (outcome === 'has ended' && existsSync(markOf(version))) return false
		failed ??= version
	}
	return false
}

process.exit((await startNewest()) ? 0 : 1)
