import { spawn } from 'node:child_process'
import { onTestFinished } from 'vitest'

/** Starts an invisible display and returns its name. The display ends with the test. */
export async function startDisplay(): Promise<string> {
	const server = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1600x1000x24'], {
		stdio: ['ignore', 'pipe', 'ignore'],
	})
	onTestFinished(() => void server.kill())
	const number = await new Promise((resolve, reject) => {
		server.stdout.once('data', resolve)
		server.once('error', reject)
		server.once('exit', () => reject(new Error('Xvfb has ended')))
	})
	return `:${String(number).trim()}`
}
