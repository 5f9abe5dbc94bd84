import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'

const PACKAGES = ['packages/shared', 'packages/skills', 'packages/ai']

/** From the lowest to the highest, so each feature may import those before it. */
const FEATURES = [
	...['desktop', 'styles', 'downloads', 'telemetry', 'providers', 'canvas', 'storage', 'assets', 'jobs'],
	...['trace', 'documents', 'media', 'ai', 'scripts', 'projects', 'plugins', 'marketplace', 'themes', 'publishing'],
	...['update', 'auth', 'deep-links', 'onboarding', 'agent', 'secrets', 'unused-files'],
].map((name) => `main/features/${name}`)

/**
 * The layers of the main process, of the pages, and of the plugins, each from the lowest to the highest. A file may
 * import files of its own folder and of lower layers. Folders in one list share a layer and may not import each other.
 */
const STACKS = [
	// The desktop shell is the lowest, because it must not depend on anything of Vellora.
	['main/shell', ...PACKAGES, 'main/core', 'main/ipc', ...FEATURES, 'main/local-web', 'main'],
	[
		...[...PACKAGES, 'renderer/core', 'renderer/ui', 'renderer/frame', 'renderer/contributions'],
		...['renderer/canvas', 'renderer/nodes'],
		['renderer/settings', 'renderer/storyboard', 'renderer/workspace', 'renderer/agent'],
		...['renderer/plugins', ['renderer/app', 'renderer/bench']],
	],
	[...PACKAGES, 'plugins'],
].map((layers) => layers.map((folders) => [folders].flat()))

const FOLDERS = new Set(STACKS.flat(2))

/** Folders that may import less than all lower layers. */
const IMPORTS_ONLY = {
	'renderer/ui': {
		allowed: /^(packages|renderer\/core\/(locale|theme))\//,
		why: 'The controls may only use the language and the theme of renderer/core/.',
	},
}

/** Packages that some folders can't use. */
const CANNOT_USE = [
	{
		folder: 'packages/',
		names: /^(node:|react$|react-dom)/,
		why: 'packages/ runs in every process, so it can use neither Node.js nor React.',
	},
	{ folder: 'renderer/', names: /^#ai$/, why: 'Adapters need Node.js. Pages can import #vendors instead.' },
	{ folder: 'renderer/', names: /^node:/, why: 'Pages have no Node.js. They have to ask the main process.' },
]

/** The only import from the pages to the main process. It takes types alone, so no page loads code from there. */
const BRIDGE = { from: 'renderer/core/ipcClient.ts', to: /^main\/(ipcRouter|ipc\/procedures)\.ts$/ }

const ALIASES = {
	'#shared': 'packages/shared/index.ts',
	'#skills': 'packages/skills/index.ts',
	'#ai': 'packages/ai/index.ts',
	'#vendors': 'packages/ai/records.ts',
}
const ENDINGS = ['', '.ts', '.tsx', '/index.ts', '/index.tsx']

/**
 * Returns a message for each import that isn't allowed. Lazy imports and imports of types count too. Also for each file
 * whose name only differs in case from that of another.
 */
export function findWrongImports(root) {
	const files = listSources(root)
	const known = new Set(files)
	const nameOf = (file) => file.replace(/\.tsx?$/, '').toLowerCase()
	const byName = new Map(files.map((file) => [nameOf(file), file]))
	return files.flatMap((file) => {
		const twin = byName.get(nameOf(file))
		if (twin !== file) return [`macOS and Windows can't tell ${file} from ${twin}. Rename one of them.`]
		const refuse = (name, why) => `${file} imports ${name}: ${why}`
		return importsOf(readFileSync(join(root, file), 'utf8')).flatMap((name) => {
			const rule = CANNOT_USE.find(({ folder, names }) => file.startsWith(folder) && names.test(name))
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
	const [from, to] = [folderOf(file), folderOf(target)]
	if (from === to) return undefined
	const unknown = [from, to].find((folder) => !FOLDERS.has(folder))
	if (unknown) return `${unknown}/ has no layer yet. Give it one in scripts/layers.mjs.`
	const only = IMPORTS_ONLY[from]
	if (only && !only.allowed.test(target)) return only.why
	for (const layers of STACKS) {
		const [lower, upper] = [to, from].map((folder) => layers.findIndex((folders) => folders.includes(folder)))
		if (lower < 0 || upper < 0) continue
		if (lower < upper) return undefined
		const place = lower === upper ? 'in the same layer as' : 'in a higher layer than'
		return `${to}/ is ${place} ${from}/. The order is in scripts/layers.mjs.`
	}
	return `${from}/ and ${to}/ can only share code in packages/.`
}

/** The folder whose layer counts: `main/features/jobs` for `main/features/jobs/costs.ts`, `main` for `main/main.ts`. */
function folderOf(file) {
	const folders = file.split('/').slice(0, -1)
	if (folders[0] === 'plugins') return 'plugins'
	return folders.slice(0, folders[1] === 'features' ? 3 : 2).join('/')
}

/** All names of files and packages in the source, also those in `import()`, `vi.mock`, `new URL()` and `@import`. */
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
