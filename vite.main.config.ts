import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'

// The main process: our own code in one file, packages stay in node_modules.
export default defineConfig({
	build: {
		ssr: true,
		outDir: fileURLToPath(new URL('dist/main', import.meta.url)),
		emptyOutDir: true,
		target: 'node20',
		rollupOptions: { input: fileURLToPath(new URL('main/main.ts', import.meta.url)) },
	},
})
