import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'

const PACKAGES = ['packages/shared', 'packages/skills', 'packages/ai']

/** Each on what stands before it. */
const FEATURES = [
	...['desktop', 'styles', 'downloads', 'telemetry', 'providers', 'canvas', 'storage', 'assets', 'jobs'],
	...['trace', 'documents', 'media', 'ai', 'scripts', 'projects', 'plugins', 'marketplace', 'themes', 'publishing'],
	...['update', 'auth', 'deep-links', 'onboarding', 'agent', 'secrets', 'unused-files'],
].map((name) => `main/features/${name}`)

/** From the ground up: a file imports its own room and those before it. Rooms in one list stand beside each other. */
const HOUSES = [
	// The desktop shell knows nothing of Vellora.
	['main/shell', ...PACKAGES, 'main/core', 'main/ipc', ...FEATURES, 'main/local-web', 'main'],
	[
		...[...PACKAGES, 'renderer/core', 'renderer/ui', 'renderer/frame', 'renderer/contributions'],
		...['renderer/canvas', 'renderer/nodes'],
		['renderer/settings', 'renderer/storyboard', 'renderer/workspace', 'renderer/agent'],
		...['renderer/plugins', ['renderer/app', 'renderer/bench']],
	],
	[...PACKAGES, 'plugins'],
].map((floors) => floors.map((rooms) => [rooms].flat()))

const ROOMS = new Set(HOUSES.flat(2))

/** Narrower than the floors say. */
const KNOWS_ONLY = {
	'renderer/ui': {
		allowed: /^(packages|renderer\/core\/(locale|theme))\//,
		why: 'The kit takes language and theme of renderer/core/, nothing else.',
	},
}

/** Packages that a part of the house can't use. */
const CANNOT_USE = [
	{
		room: 'packages/',
		names: /^(node:|react$|react-dom)/,
		why: 'packages/ is for every process: no I/O, no React, no Node.',
	},
	{ room: 'renderer/', names: /^#ai$/, why: 'Adapters need Node.js: #vendors has what pages may know.' },
	{ room: 'renderer/', names: /^node:/, why: 'Pages ask the main process for what only Node.js can do.' },
]

/** How pages know what they can ask the main process for: types alone, which no page loads. */
const BRIDGE = { from: 'renderer/core/ipcClient.ts', to: /^main\/(ipcRouter|ipc\/procedures)\.ts$/ }

const ALIASES = {
	'#shared': 'packages/shared/index.ts',
	'#skills': 'packages/skills/index.ts',
	'#ai': 'packages/ai/index.ts',
	'#vendors': 'packages/ai/records.ts',
}
const ENDINGS = ['', '.ts', '.tsx', '/index.ts', '/index.tsx']

/** Every import that runs upwards or across, lazy ones and types too, each with the reason. */
export function findWrongImports(root) {
	const files = listSources(root)
	const known = new Set(files)
	return files.flatMap((file) => {
		const refuse = (name, why) => `${file} imports ${name}: ${why}`
		return importsOf(readFileSync(join(root, file), 'utf8')).flatMap((name) => {
			const rule = CANNOT_USE.find(({ room, names }) => file.startsWith(room) && names.test(name))
			if (rule) return [refuse(name, rule.why)]
			const path = ALIASES[name] ?? (name.startsWith('.') ? posix.join(posix.dirname(file), name) : undefined)
			if (path === undefined) return []
			const target = ENDINGS.map((ending) => path + ending).find((path) => known.has(path))
			const why = target && whyWrong(file, target)
			return why ? [refuse(target, why)] : []
		})
	})
}

function whyWrong(file, target) {
	if (file === BRIDGE.from && BRIDGE.to.test(target)) return undefined
	const [from, to] = [roomOf(file), roomOf(target)]
	if (from === to) return undefined
	const homeless = [from, to].find((room) => !ROOMS.has(room))
	if (homeless) return `${homeless}/ has no floor yet. Give it one in scripts/floors.mjs.`
	const only = KNOWS_ONLY[from]
	if (only && !only.allowed.test(target)) return only.why
	for (const floors of HOUSES) {
		const [lower, upper] = [to, from].map((room) => floors.findIndex((rooms) => rooms.includes(room)))
		if (lower < 0 || upper < 0) continue
		if (lower < upper) return undefined
		return `${to}/ stands ${lower === upper ? 'beside' : 'above'} ${from}/. The order is in scripts/floors.mjs.`
	}
	return `${from}/ and ${to}/ share nothing but packages/.`
}

/** `main/features/jobs/costs.ts` lies in `main/features/jobs`, `main/main.ts` in `main`. */
function roomOf(file) {
	const folders = file.split('/').slice(0, -1)
	if (folders[0] === 'plugins') return 'plugins'
	return folders.slice(0, folders[1] === 'features' ? 3 : 2).join('/')
}

/** Whatever names a file is an import: also `import()`, `vi.mock`, a worker's address and `@import`. */
const importsOf = (source) => [
	...Array.from(source.matchAll(/(['"])(\.{1,2}(?:\/[^'"\s?]*)?)(?:\?[\w-]+)?\1/g), ([, , name]) => name),
	...Array.from(source.matchAll(/\b(?:from|import)\s*\(?\s*['"]([^'".][^'"]*)['"]/g), ([, name]) => name),
]

const listSources = (root) =>
	['main', 'packages', 'renderer', 'plugins'].flatMap((folder) =>
		readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
			.filter((entry) => entry.isFile() && /\.(tsx?|m?js|cjs|css)$/.test(entry.name))
			.map((entry) =>
				posix.join(entry.parentPath.slice(root.length).replaceAll('\\', '/'), entry.name).replace(/^\//, ''),
			),
	)
