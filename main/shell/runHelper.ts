import { execFile } from 'node:child_process'

export interface HelperResult {
	code: number
	output: string
	errorOutput: string
}

/**
 * Runs a system program with its arguments as a list and waits for its end, at the latest that of the app: nobody would
 * take a dialog's answer. The signal ends it too. Rejects only when it can't be started.
 */
export function runHelper(program: string, args: string[], signal?: AbortSignal): Promise<HelperResult> {
	return new Promise((resolve, reject) => {
		const child = execFile(program, args, { signal, maxBuffer: 64 << 20 }, (error, output, errorOutput) => {
			process.off('exit', end)
			if (error && child.exitCode === null && !child.killed) reject(error)
			else resolve({ code: child.exitCode ?? 1, output, errorOutput })
		})
		const end = () => child.kill()
		process.once('exit', end)
	})
}
