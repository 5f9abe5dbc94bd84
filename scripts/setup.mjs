import { execFileSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** Each program or font the app or its checks need: how to tell that it is there, and its Debian package. */
const SYSTEM_NEEDS = [
	{ name: 'Chromium', package: 'chromium', isThere: () => browsers().some(canRun) },
	{ name: 'ffmpeg', package: 'ffmpeg', isThere: () => canRun('ffmpeg') },
	{ name: 'Xvfb', package: 'xvfb', isThere: () => process.platform !== 'linux' || canRun('Xvfb') },
	{ name: 'Chinese fonts', package: 'fonts-noto-cjk', isThere: () => hasFont('lang=zh') },
	{ name: 'Emoji', package: 'fonts-noto-color-emoji', isThere: () => hasFont('charset=2728') },
]

/** Installs what a fresh clone lacks. Quick when nothing does. */
export function setUp() {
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
	execFileSync('npm', ['ci', '--no-audit', '--no-fund'], {
		cwd: root,
		stdio: 'inherit',
		shell: process.platform === 'win32',
	})
	writeFileSync(stamp, lock)
}

function installSystemPrograms() {
	const stamp = join(root, 'node_modules/.system-is-complete')
	if (existsSync(stamp)) return
	const missing = SYSTEM_NEEDS.filter((need) => !need.isThere())
	if (missing.length > 0 && !installWithApt(missing.map((need) => need.package))) {
		console.warn(`Please install: ${missing.map((need) => need.name).join(', ')}.`)
		return
	}
	writeFileSync(stamp, '')
}

function installWithApt(packages) {
	if (!canRun('apt-get')) return false
	const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n']
	if (asRoot.length > 0 && spawnSync('sudo', ['-n', 'true']).status !== 0) return false
	console.log(`Installing ${packages.join(', ')} …`)
	const run = (...args) => {
		const [program, ...rest] = [...asRoot, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', '-qq', ...args]
		return spawnSync(program, rest, { stdio: ['ignore', 'ignore', 'inherit'] }).status === 0
	}
	return run('update') && run('install', '-y', '--no-install-recommends', ...packages)
}

const browsers = () =>
	process.platform === 'linux'
		? ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']
		: // Elsewhere the app looks in the usual places itself and says what it misses.
			[process.execPath]

function canRun(program) {
	return spawnSync(process.platform === 'win32' ? 'where' : 'which', [program]).status === 0
}

function hasFont(pattern) {
	if (process.platform !== 'linux') return true
	return spawnSync('fc-list', [`:${pattern}`, 'family'], { encoding: 'utf8' }).stdout?.trim().length > 0
}

/** Builds the app unless its sources are those of the last build. */
export async function buildWhenStale() {
	const stamp = join(root, 'dist/built-from')
	const sources = fingerprint(
		['main', 'mcp', 'packages', 'renderer'],
		['package.json', 'package-lock.json', 'scripts/build.mjs'],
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
