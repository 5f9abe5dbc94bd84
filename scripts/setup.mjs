import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, lstatSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { endInstallation, runNpm, runWithNewerNode } from './newerNode.mjs'

export const root = fileURLToPath(new URL('..', import.meta.url))

const OS_RELEASE = '/etc/os-release'

/** On Ubuntu, Chromium is a snap, and snaps can't open the app's data. */
const isUbuntu = existsSync(OS_RELEASE) && /^ID=ubuntu$/m.test(readFileSync(OS_RELEASE, 'utf8'))

const BROWSERS = [
	...(isUbuntu ? [] : ['chromium', 'chromium-browser']),
	...['google-chrome', 'google-chrome-stable', 'microsoft-edge'],
]

/** The programs and fonts that the app and its tests need. Those without a Debian package are left to the user. */
const SYSTEM_NEEDS = [
	{
		name: isUbuntu ? 'Google Chrome or Microsoft Edge' : 'Chromium',
		package: isUbuntu ? undefined : 'chromium',
		// On macOS and Windows the app itself looks for a browser, and says if there is none.
		isThere: () => process.platform !== 'linux' || BROWSERS.some(canRun),
	},
	{ name: 'ffmpeg', package: 'ffmpeg', isThere: () => canRun('ffmpeg') },
	{ name: 'Xvfb', package: 'xvfb', isThere: () => process.platform !== 'linux' || canRun('Xvfb') },
	{
		name: 'zenity',
		package: 'zenity',
		isThere: () => process.platform !== 'linux' || canRun('zenity') || canRun('kdialog'),
	},
	{ name: 'Chinese fonts', package: 'fonts-noto-cjk', isThere: () => hasFont('lang=zh') },
	{ name: 'Emoji', package: 'fonts-noto-color-emoji', isThere: () => hasFont('charset=2728') },
]

/**
 * Installs the packages and programs that are missing, and a newer Node.js if this one is too old. Takes only
 * milliseconds if nothing is missing.
 */
export async function setUp() {
	if (/[#?]/.test(root)) {
		console.error(
			`Vellora can't be built in ${root}. Please rename the folder, so that its path has no “#” and no “?”.`,
		)
		process.exit(1)
	}
	await runWithNewerNode(root)
	installPackages()
	installSystemPrograms()
}

function installPackages() {
	const stamp = join(root, 'node_modules/.installed-from')
	const lock = createHash('sha256')
		.update(readFileSync(join(root, 'package-lock.json')))
		.digest('hex')
	if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return
	console.log('Installing packages …')
	const folder = join(root, 'node_modules')
	// The link leads to the packages of another clone. `npm ci` would delete them there.
	if (lstatSync(folder, { throwIfNoEntry: false })?.isSymbolicLink()) rmSync(folder)
	try {
		runNpm(root, 'ci')
		writeFileSync(stamp, lock)
	} catch (error) {
		endInstallation(error, 'The packages')
	}
}

function installSystemPrograms() {
	const stamp = join(root, 'node_modules/.system-is-complete')
	const needed = SYSTEM_NEEDS.map((need) => need.name).join('\n')
	if (existsSync(stamp) && readFileSync(stamp, 'utf8') === needed) return
	const missing = SYSTEM_NEEDS.filter((need) => !need.isThere())
	const packages = missing.flatMap((need) => need.package ?? [])
	const isInstalled = packages.length === 0 || installWithApt(packages)
	const left = missing.filter((need) => !isInstalled || !need.package)
	if (left.length > 0) console.warn(`Please install: ${left.map((need) => need.name).join(', ')}.`)
	else writeFileSync(stamp, needed)
}

export function installWithApt(packages) {
	if (!canRun('apt-get')) return false
	const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n']
	if (asRoot.length > 0 && spawnSync('sudo', ['-n', 'true']).status !== 0) return false
	console.log(`Installing ${packages.join(', ')} …`)
	const run = (...args) => runApt([...asRoot, 'env', 'DEBIAN_FRONTEND=noninteractive', 'LC_ALL=C', 'apt-get', ...args])
	return run('-qq', 'update') && run('-qq', 'install', '-y', '--no-install-recommends', ...packages)
}

const LOCK_RETRY_S = 3
const LOCK_PATIENCE_S = 15 * 60

/** Waits while another program uses apt. New computers often install updates during their first minutes. */
function runApt([program, ...args]) {
	for (let waited = 0; ; waited += LOCK_RETRY_S) {
		const { status, stderr } = spawnSync(program, args, { stdio: ['ignore', 'ignore', 'pipe'], encoding: 'utf8' })
		const isLocked = status !== 0 && stderr.includes('Could not get lock')
		// This message of apt names the program that is using it.
		if (!isLocked || waited === 0) process.stderr.write(stderr)
		if (!isLocked || waited >= LOCK_PATIENCE_S) return status === 0
		if (waited === 0) console.log('Waiting until that has ended …')
		spawnSync('sleep', [String(LOCK_RETRY_S)])
	}
}

/** Whether the program is on the PATH. Snaps don't count, because they can't open the app's data. */
function canRun(program) {
	const [command, ...options] = process.platform === 'win32' ? ['where'] : ['which', '-a']
	const { stdout } = spawnSync(command, [...options, program], { encoding: 'utf8' })
	return Boolean(stdout?.split('\n').some((path) => path && !path.includes('/snap/bin/')))
}

function hasFont(pattern) {
	if (process.platform !== 'linux') return true
	return spawnSync('fc-list', [`:${pattern}`, 'family'], { encoding: 'utf8' }).stdout?.trim().length > 0
}

/** Builds the app if a source file has changed since the last build. */
export async function buildWhenStale() {
	const stamp = join(root, 'dist/built-from')
	const sources = fingerprint(
		['main', 'packages', 'plugins', 'renderer'],
		['package.json', 'package-lock.json', 'scripts/build.mjs', 'vite.config.ts'],
	)
	if (existsSync(stamp) && readFileSync(stamp, 'utf8') === sources) return
	console.log('Building …')
	const { build } = await import('./build.mjs')
	await build()
	mkdirSync(dirname(stamp), { recursive: true })
	writeFileSync(stamp, sources)
}

function fingerprint(folders, files) {
	const hash = createHash('sha256')
	const add = (path) => {
		const { mtimeMs, size } = statSync(join(root, path))
		hash.update(`${path} ${mtimeMs} ${size}\n`)
	}
	for (const file of files) add(file)
	for (const folder of folders.filter((name) => existsSync(join(root, name)))) {
		const entries = readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
		for (const entry of entries) if (entry.isFile()) add(join(entry.parentPath.slice(root.length), entry.name))
	}
	return hash.digest('hex')
}
