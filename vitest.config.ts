import { defineConfig } from 'vitest/config'

const unit = [
	'packages/**/*.test.ts',
	'main/**/*.test.ts',
	'renderer/**/*.test.{ts,tsx}',
	'tests/*.test.ts',
	'tests/ai/**/*.test.ts',
	'scripts/*.test.ts',
]

export default defineConfig({
	test: {
		restoreMocks: true,
		projects: [
			// Generous: a busy machine is no fault.
			{
				extends: true,
				test: {
					name: 'unit',
					include: unit,
					setupFiles: ['tests/setup.ts'],
					testTimeout: 60_000,
					expect: { poll: { timeout: 15_000 } },
					hookTimeout: 60_000,
				},
			},
			// Drives the built app in a real browser.
			{
				extends: true,
				test: {
					name: 'app',
					include: ['tests/app/**/*.test.ts', 'tests/board/**/*.test.ts'],
					testTimeout: 60_000,
					expect: { poll: { timeout: 15_000 } },
					hookTimeout: 30_000,
					// After the quick ones, so that neither slows the other down.
					sequence: { groupOrder: 1 },
					maxWorkers: 4,
				},
			},
		],
	},
})
