import { type ExecFileOptions, execFile } from 'node:child_process'
import { isatty } from 'node:tty'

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
export const runHelper = (program: string, args: string[], signal?: AbortSignal): Promise<HelperResult> =>
	run(program, args, { signal, windowsHide: true })

/**
 * Runs the PowerShell of Windows like `runHelper`. PowerShell hides its console itself, because `windowsHide` could
 * hide its dialogs too. If the app was started in a terminal, PowerShell uses that as its console, so it isn't hidden.
 */
export const runPowerShell = (args: string[], signal?: AbortSignal): Promise<HelperResult> =>
	run('powershell', ['-NoProfile', ...(isatty(0) ? [] : ['-WindowStyle', 'Hidden']), ...args], { signal })

function run(program: string, args: string[], options: ExecFileOptions): Promise<HelperResult> {
	return new Promise((resolve, reject) => {
		const child = execFile(program, args, { ...options, maxBuffer: 64 << 20 }, (error, output, errorOutput) => {
			process.off('exit', end)
			if (error && child.exitCode === null && !child.killed) reject(error)
			else resolve({ code: child.exitCode ?? 1, output: String(output), errorOutput: String(errorOutput) })
		})
		const end = () => child.kill()
		process.once('exit', end)
	})
}
