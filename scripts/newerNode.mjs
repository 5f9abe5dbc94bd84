import { execFileSync, spawn } from 'node:child_process'
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'

const { arch, platform, versions } = process

/** Whether `better-sqlite3` runs. It crashes without a message before Node.js 22.14, which brought Node-API 10. */
const isNewEnough = Number(versions.napi) >= 10

/** The newest version of Node.js 22 for which the registry has a package for each system. */
const FETCHED = '22.23.3'

/** Runs the current script again with a newer Node.js if this one is too old, and ends with its exit code. */
export async function runWithNewerNode(root) {
	if (isNewEnough) return
	const node = spawn(fetchNode(root), process.argv.slice(1), { stdio: 'inherit' })
	for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => node.kill(signal))
	const exitCode = await new Promise((resolve) => node.once('exit', resolve))
	process.exit(exitCode ?? 1)
}

/**
 * Returns the path of the newer Node.js. It lies in this folder and not in npm's cache, because the settings of coding
 * agents name it, and users may empty the cache.
 */
function fetchNode(root) {
	const system = platform === 'win32' ? 'win' : platform
	const name = `node-${platform === 'darwin' && arch === 'arm64' ? 'bin-' : ''}${system}-${arch}`
	const folder = join(root, '.node', FETCHED)
	const program = join(folder, 'node_modules', name, 'bin', platform === 'win32' ? 'node.exe' : 'node')
	if (existsSync(program)) return program

	console.log(`Fetching Node.js ${FETCHED}, because ${versions.node} is too old …`)
	// Renamed once it is complete, because the installation may be killed.
	const unfinished = join(root, '.node/unfinished')
	rmSync(unfinished, { recursive: true, force: true })
	mkdirSync(unfinished, { recursive: true })
	const options = ['--prefix', '.', '--no-save', '--no-audit', '--no-fund', '--loglevel=error']
	try {
		execFileSync('npm', ['install', ...options, `${name}@${FETCHED}`], {
			cwd: unfinished,
			stdio: 'inherit',
			shell: platform === 'win32',
		})
	} catch {
		console.error('Node.js could not be fetched. Please install version 22.14 or newer from https://nodejs.org')
		process.exit(1)
	}
	renameSync(unfinished, folder)
	return program
}
