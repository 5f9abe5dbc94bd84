import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig, type Plugin } from 'vite'

/** While developing, the page also listens to the server that tells of changes. */
const admitDevServer: Plugin = {
	name: 'admit-dev-server',
	apply: 'serve',
	transformIndexHtml: (page) => page.replace("connect-src 'self'", "connect-src 'self' ws:"),
}

/** For the pages; `scripts/build.mjs` builds the main process. */
export default defineConfig({
	root: fileURLToPath(new URL('renderer', import.meta.url)),
	plugins: [react(), tailwindcss(), admitDevServer],
	resolve: {
		alias: {
			// Its edition for browsers needs a document, which workers don't have.
			'decode-named-character-reference': fileURLToPath(
				new URL('node_modules/decode-named-character-reference/index.js', import.meta.url),
			),
		},
	},
	build: {
		outDir: fileURLToPath(new URL('dist/renderer', import.meta.url)),
		emptyOutDir: true,
		target: 'chrome120',
		license: { fileName: 'LICENSES.md' },
		chunkSizeWarningLimit: 2000,
		modulePreload: { polyfill: false },
	},
})
