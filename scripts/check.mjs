/*
 * Runs the linter, the import rules, the type checker, a build when it is stale and the tests in
 * turn, and stops at the first that fails.
 */
import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { findWrongImports } from './layers.mjs'
import { buildWhenStale, root, setUp } from './setup.mjs'

await setUp()
const run = (name, ...args) => {
	const { status } = spawnSync(process.execPath, [join(root, 'node_modules', name), ...args], {
		cwd: root,
		stdio: 'inherit',
	})
	// A program ended by a signal has the status null, which becomes 1.
	if (status !== 0) process.exit(status ?? 1)
}
run('@biomejs/biome/bin/biome', 'ci', ...(process.stdout.isTTY ? [] : ['--colors=off']), '.')
const wrongImports = findWrongImports(root)
if (wrongImports.length > 0) {
	console.error(wrongImports.join('\n'))
	process.exit(1)
}
run('typescript/bin/tsc', '-p', '.')
// The tests in `tests/app` drive the built app.
await buildWhenStale()
run('vitest/vitest.mjs', 'run', ...process.argv.slice(2))
