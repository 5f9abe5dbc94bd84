import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

// The pages. scripts/build.mjs builds the main process.
export default defineConfig({
	root: fileURLToPath(new URL('renderer', import.meta.url)),
	plugins: [react(), tailwindcss()],
	build: {
		outDir: fileURLToPath(new URL('dist/renderer', import.meta.url)),
		emptyOutDir: true,
		target: 'chrome120',
		chunkSizeWarningLimit: 2000,
		modulePreload: { polyfill: false },
	},
})
