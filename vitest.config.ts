import { defineConfig } from 'vitest/config'

export default defineConfig({
	test: {
		include: ['packages/**/*.test.ts', 'main/**/*.test.ts', 'renderer/**/*.test.{ts,tsx}', 'tests/*.test.ts'],
		restoreMocks: true,
		setupFiles: ['tests/setup.ts'],
	},
})
