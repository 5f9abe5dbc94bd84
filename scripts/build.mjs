import { cpSync } from 'node:fs'
import { join } from 'node:path'
import { build as viteBuild } from 'vite'

const root = join(import.meta.dirname, '..')
const quiet = { root, configFile: false, logLevel: 'warn' }

const NATIVE = ['@napi-rs/keyring', 'better-sqlite3', 'sharp']
/** Not bundled, because the packages that they need look for files and for each other at run time. */
const STORAGE_SERVICES = ['@volcengine/tos-sdk', 'ali-oss', 'cos-nodejs-sdk-v5']
/**
 * The worker thread for documents loads the first four when it needs them. The local web pages read the font's file.
 */
const READ_FROM_DISK = ['@mozilla/readability', 'jsdom', 'mammoth', 'pdfjs-dist', '@fontsource-variable/inter']

/** The packages that the built app loads from `node_modules`. */
export const PACKAGES_BESIDE_BUNDLE = [...NATIVE, ...STORAGE_SERVICES, ...READ_FROM_DISK]

/** Vite writes the licenses of all bundled packages into this file. Each release has to contain them. */
const license = { fileName: 'LICENSES.md' }

/** Bundles the main process with most of its packages into one file, because that halves the time of its start. */
const mainBuild = {
	...quiet,
	ssr: { noExternal: true, external: [...NATIVE, ...STORAGE_SERVICES] },
	// The edition that Vite would choose for Node.js can only be bundled whole.
	resolve: { alias: { rxjs: join(root, 'node_modules/rxjs/dist/esm/index.js') } },
	build: {
		ssr: true,
		outDir: join(root, 'dist/main'),
		emptyOutDir: true,
		target: 'node22',
		license,
		// A smaller file makes each start quicker.
		minify: true,
		sourcemap: true,
		// The maps are read at each start, so they don't repeat the sources.
		rollupOptions: { input: join(root, 'main/main.ts'), output: { sourcemapExcludeSources: true } },
	},
}

/** Builds a file that runs outside the main process, such as a worker thread. */
const fileBuild = (source, folder) => ({
	...quiet,
	ssr: { noExternal: true, external: PACKAGES_BESIDE_BUNDLE },
	build: {
		ssr: join(root, source),
		outDir: join(root, folder),
		emptyOutDir: true,
		target: 'node22',
	},
})

/** The program that agents start to get the app's tools. It is one file and needs no packages. */
const mcpBuild = {
	...quiet,
	ssr: { noExternal: true },
	build: {
		ssr: join(root, 'main/features/agent/mcp/process/main.ts'),
		outDir: join(root, 'dist/mcp'),
		emptyOutDir: true,
		target: 'node22',
		license,
		minify: true,
	},
}

/**
 * An import that ends with `?page-function` returns the source of a function that the app runs in other web sites. Its
 * imports are bundled into the source, because the function can't load anything there.
 */
const pageFunctions = {
	name: 'page-functions',
	enforce: 'pre',
	async load(id) {
		const [entry, query] = id.split('?')
		if (query !== 'page-function') return undefined
		const lib = { entry, formats: ['iife'], name: 'run', fileName: 'run' }
		const [{ output }] = await viteBuild({ ...quiet, build: { write: false, target: 'chrome120', minify: true, lib } })
		return `export default ${JSON.stringify(`async (...given) => {\n${output[0].code}\nreturn await run(...given)\n}`)}`
	},
}

const publishAdapters = join(root, 'plugins/publish-adapters')
const publishAdaptersBuild = {
	...quiet,
	plugins: [
		pageFunctions,
		{
			name: 'manifest',
			writeBundle: ({ dir }) => cpSync(join(publishAdapters, 'manifest.json'), join(dir, 'manifest.json')),
		},
	],
	build: {
		outDir: join(root, 'dist/plugins/publish-adapters'),
		emptyOutDir: true,
		target: 'chrome120',
		copyPublicDir: false,
		lib: { entry: join(publishAdapters, 'main.ts'), formats: ['es'], fileName: () => 'main.js' },
		// Vite would warn that `pageFunctions` is slow, because it starts builds of its own.
		rollupOptions: { checks: { pluginTimings: false } },
	},
}

const processBuilds = [
	mainBuild,
	mcpBuild,
	fileBuild('main/launcher.ts', 'dist/launcher'),
	fileBuild('main/features/documents/documentWorker.ts', 'dist/documents'),
	fileBuild('main/features/jobs/jobsThread.ts', 'dist/jobs'),
	fileBuild('main/features/plugins/hangWatcher.ts', 'dist/plugin-watcher'),
	publishAdaptersBuild,
]

/** The script that the desktop shell runs in each page before the page's own scripts. */
const bridgeBuild = {
	...quiet,
	build: {
		outDir: join(root, 'dist/bridge'),
		emptyOutDir: true,
		target: 'chrome120',
		copyPublicDir: false,
		lib: {
			entry: join(root, 'main/shell/bridge/bridge.ts'),
			formats: ['iife'],
			name: 'bridge',
			fileName: () => 'bridge.js',
		},
	},
}

const buildAll = (...builds) => asForUsers(() => Promise.all(builds.map((one) => viteBuild(one))))

export const buildMainProcess = () => buildAll(...processBuilds, bridgeBuild)

export const build = () =>
	buildAll(...processBuilds, bridgeBuild, { configFile: join(root, 'vite.config.ts'), logLevel: 'warn' })

/** Sets `NODE_ENV` to `production` while `work` runs. Tests and `npm run dev` need their own value again afterwards. */
export async function asForUsers(work) {
	const before = process.env.NODE_ENV
	process.env.NODE_ENV = 'production'
	try {
		await work()
	} finally {
		if (before === undefined) delete process.env.NODE_ENV
		else process.env.NODE_ENV = before
	}
}
