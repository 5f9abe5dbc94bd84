import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const { arch, platform, versions } = process
const isWindows = platform === 'win32'

/** Whether `better-sqlite3` runs. It crashes without a message before Node.js 22.14, which brought Node-API 10. */
const isNewEnough = Number(versions.napi) >= 10

/** The newest version of Node.js 22 for which the registry has a package for each system. */
const NODE = '22.23.3'
const NODE_PACKAGE = `node-${platform === 'darwin' && arch === 'arm64' ? 'bin-' : ''}${isWindows ? 'win' : platform}-${arch}`
const NPM = '10.9.11'

/** The path of a file that exists once the installation in the folder is complete. */
const stampIn = (folder) => join(folder, 'node_modules/.is-complete')

/** Whether the program starts. Two installations at the same time may have broken it. */
const runs = (program) => spawnSync(program, ['--version']).status === 0

/** Runs the current script again with a newer Node.js if this one is too old, and ends with its exit code. */
export async function runWithNewerNode(root) {
	if (isNewEnough) return
	// Node.js isn't kept in npm's cache, because users may empty that. The settings of coding agents name the path of
	// this Node.js.
	const folder = join(root, '.node', NODE)
	const program = join(folder, 'node_modules', NODE_PACKAGE, 'bin', isWindows ? 'node.exe' : 'node')
	if (!existsSync(stampIn(folder)) || !runs(program)) fetchNode(folder, program)
	const node = spawn(program, process.argv.slice(1), { stdio: 'inherit' })
	for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => node.kill(signal))
	const exitCode = await new Promise((resolve) => node.once('exit', resolve))
	process.exit(exitCode ?? 1)
}

function fetchNode(folder, program) {
	console.log(`Fetching Node.js ${NODE}, because ${versions.node} is too old …`)
	try {
		// An installation that was killed may have left half of it.
		rmSync(folder, { recursive: true, force: true })
		mkdirSync(folder, { recursive: true })
		runNpm(folder, 'install', '--prefix', '.', '--no-save', `${NODE_PACKAGE}@${NODE}`, `npm@${NPM}`)
		// On a full disk npm writes half of the files, and reports no error.
		if (!runs(program)) throw new Error(`${program} doesn't run.`)
		writeFileSync(stampIn(folder), NODE)
	} catch (error) {
		endInstallation(error, 'Node.js', 'You can also install version 22.14 or newer from https://nodejs.org')
	}
}

/** Ends this process with an explanation, because what npm prints doesn't always say why it has failed. */
export function endInstallation(error, what, ...advice) {
	console.error(error.message)
	console.error(
		`${what} could not be installed. Is the disk full, this computer offline, or another “npm start” still at work?`,
		...advice,
	)
	process.exit(1)
}

/**
 * Runs npm without the install scripts of packages, because none of them is needed. That of `better-sqlite3` would look
 * for Python, although its binary is there.
 */
export function runNpm(cwd, ...args) {
	// A fetched Node.js has its npm beside it. The user's npm would leave out packages for which the old Node.js is too old.
	const fetched = join(process.execPath, '../../../npm/bin/npm-cli.js')
	const [program, ...first] = existsSync(fetched) ? [process.execPath, fetched] : ['npm']
	const quiet = ['--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error']
	// The build needs these, but npm leaves them out if `NODE_ENV` or the user's settings say so.
	const whole = ['--include=dev', '--include=optional']
	execFileSync(program, [...first, ...args, ...quiet, ...whole], {
		cwd,
		// Companies that inspect the traffic of their computers install their own certificate in the system.
		env: { ...process.env, NODE_USE_SYSTEM_CA: '1' },
		stdio: 'inherit',
		shell: isWindows && program === 'npm',
	})
}
