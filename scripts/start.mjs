import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { buildWhenStale, root, setUp } from './setup.mjs'

setUp()
await buildWhenStale()

const app = spawn(
	process.execPath,
	['--enable-source-maps', join(root, 'dist/main/main.js'), ...process.argv.slice(2)],
	{ stdio: 'inherit' },
)
// The terminal's Ctrl+C reaches the app too; it closes in order, and this process ends with it.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => signal !== 'SIGINT' && app.kill(signal))
app.on('exit', (code) => process.exit(code ?? 1))
