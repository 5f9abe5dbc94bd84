import { execFile } from 'node:child_process'

export interface HelperResult {
	code: number
	output: string
	errorOutput: string
}

/**
 * Runs a system program without a shell, and waits for its end. The program is ended when the signal fires, and when
 * the app ends, because an open dialog would have no use any more. `code` isn't 0 if the program was ended or is
 * missing. Rejects if another process kills it.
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
