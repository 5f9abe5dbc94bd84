import { join } from 'node:path'
import { build as viteBuild } from 'vite'
import { root } from './setup.mjs'

const quiet = { root, configFile: false, logLevel: 'warn' }

/** The main process: our own code in one file; packages stay in node_modules. */
export const mainBuild = {
	...quiet,
	build: {
		ssr: true,
		outDir: join(root, 'dist/main'),
		emptyOutDir: true,
		target: 'node20',
		rollupOptions: { input: join(root, 'main/main.ts') },
	},
}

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

export const buildMainProcess = () => Promise.all([viteBuild(mainBuild), viteBuild(bridgeBuild)])

export const build = () =>
	Promise.all([buildMainProcess(), viteBuild({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' })])
