// Runs on its own after the app has asked for it: waits until the app has ended, puts the new version in its place
// and starts it. Whatever goes wrong, the old version comes back.
const { renameSync, rmSync } = require('node:fs')
const { spawn } = require('node:child_process')

const { pid, appDir, nextDir, restart } = JSON.parse(process.argv[1])
const previousDir = `${appDir}.previous`

function isRunning() {
	try {
		process.kill(pid, 0)
		return true
	} catch {
		return false
	}
}

function swap() {
	rmSync(previousDir, { recursive: true, force: true })
	renameSync(appDir, previousDir)
	try {
		renameSync(nextDir, appDir)
	} catch (error) {
		renameSync(previousDir, appDir)
		throw error
	}
	rmSync(previousDir, { recursive: true, force: true })
}

const waiting = setInterval(() => {
	if (isRunning()) return
	clearInterval(waiting)
	try {
		swap()
	} finally {
		const [command, ...args] = restart
		spawn(command, args, { detached: true, stdio: 'ignore' }).unref()
	}
}, 100)
