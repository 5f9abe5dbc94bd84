import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import { join } from 'node:path'
import { root, setUp } from './setup.mjs'

// Must run before the imports below, because a fresh clone has no packages yet.
await setUp()
const { createServer } = await import('vite')
const { buildMainProcess } = await import('./build.mjs')

// The app loads its pages from this server, which updates them on each change.
const pages = await createServer({ configFile: join(root, 'vite.config.ts'), server: { host: '127.0.0.1' } })
await pages.listen()
const address = pages.resolvedUrls.local[0]
console.log(`The kit of controls: ${address}kit.html`)

let app
let isBuilding = false
/** Whether a file of the main process has changed since the last build began. */
let isChanged = false

async function startApp() {
	isBuilding = true
	try {
		do {
			isChanged = false
			await buildMainProcess()
		} while (isChanged)
	} finally {
		isBuilding = false
	}
	const env = { ...process.env, VELLORA_DEV_SERVER: address }
	app = spawn(process.execPath, ['--enable-source-maps', join(root, 'dist/main/main.js'), ...process.argv.slice(2)], {
		env,
		stdio: 'inherit',
	})
	app.once('exit', (code) => {
		if (isChanged) startAgain()
		else process.exit(code ?? 1)
	})
}

function startAgain() {
	startApp().catch((error) => {
		console.error('The main process could not be built:', error)
		if (isChanged) startAgain()
	})
}

let settling
for (const folder of ['main', 'packages']) {
	watch(join(root, folder), { recursive: true }, () => {
		clearTimeout(settling)
		settling = setTimeout(() => {
			isChanged = true
			// If the last build has failed, no app is running whose exit would start the next build.
			if (!isBuilding && !app.kill('SIGTERM')) startAgain()
		}, 200)
	})
}
await startApp()
