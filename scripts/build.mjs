import { cpSync } from 'node:fs'
import { join } from 'node:path'
import { build as viteBuild } from 'vite'

const root = join(import.meta.dirname, '..')
const quiet = { root, configFile: false, logLevel: 'warn' }

const NATIVE = ['@napi-rs/keyring', 'better-sqlite3', 'sharp']
/** Loaded when a bucket is first used. Their many old packages look for files and for each other at run time. */
const STORAGE_SERVICES = ['@volcengine/tos-sdk', 'ali-oss', 'cos-nodejs-sdk-v5']
/** The thread that reads documents loads them, each when it is first needed; the local web pages send the font. */
const READ_FROM_DISK = ['@mozilla/readability', 'jsdom', 'mammoth', 'pdfjs-dist', '@fontsource-variable/inter']

/** What the built app finds in `node_modules`. */
export const PACKAGES_BESIDE_BUNDLE = [...NATIVE, ...STORAGE_SERVICES, ...READ_FROM_DISK]

/** Of the packages in a bundle; a release carries it. */
const license = { fileName: 'LICENSES.md' }

/** The main process in one file, its packages included: it starts in half the time. Those above stay where they are. */
const mainBuild = {
	...quiet,
	ssr: { noExternal: true, external: [...NATIVE, ...STORAGE_SERVICES] },
	// Its edition for Node comes whole, used or not.
	resolve: { alias: { rxjs: join(root, 'node_modules/rxjs/dist/esm/index.js') } },
	build: {
		ssr: true,
		outDir: join(root, 'dist/main'),
		emptyOutDir: true,
		target: 'node20',
		license,
		// A smaller text is read sooner at each start.
		minify: true,
		sourcemap: true,
		// The start reads the maps too; the sources themselves lie beside them.
		rollupOptions: { input: join(root, 'main/main.ts'), output: { sourcemapExcludeSources: true } },
	},
}

/** A thread, or the start program, is a file of its own, so that the main process loads none of it. */
const fileBuild = (source, folder) => ({
	...quiet,
	ssr: { noExternal: true, external: PACKAGES_BESIDE_BUNDLE },
	build: {
		ssr: join(root, source),
		outDir: join(root, folder),
		emptyOutDir: true,
		target: 'node20',
	},
})

/** The program that agents start for our tools: one file, which needs no package. */
const mcpBuild = {
	...quiet,
	ssr: { noExternal: true },
	build: {
		ssr: join(root, 'main/features/agent/mcp/process/main.ts'),
		outDir: join(root, 'dist/mcp'),
		emptyOutDir: true,
		target: 'node20',
		license,
		minify: true,
	},
}

/** Gives the text of a function for other people's pages. On its own, as nothing around it gets there. */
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
		// Builds within a build take their time.
		rollupOptions: { checks: { pluginTimings: false } },
	},
}

const processBuilds = [
	mainBuild,
	mcpBuild,
	fileBuild('main/launcher.ts', 'dist/launcher'),
	fileBuild('main/features/documents/documentWorker.ts', 'dist/documents'),
	fileBuild('main/features/jobs/jobsThread.ts', 'dist/jobs'),
	publishAdaptersBuild,
]

/** The script that the shell runs before every page: one self-contained text. */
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

/** Whoever starts a build may be a test or a tool for development, and goes on as such afterwards. */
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
