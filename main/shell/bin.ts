import { existsSync } from 'node:fs'
import { findProgram } from './findProgram'
import { type HelperResult, runHelper, runPowerShell } from './runHelper'

/** Long, because macOS may first ask the user for permission. */
const TIMEOUT_MS = 120_000

/** Moves a file to the system's bin. Throws if that fails. */
export async function moveToBin(path: string): Promise<void> {
	const { code, errorOutput } = await run(path)
	if (code !== 0 || existsSync(path)) throw new Error(errorOutput.trim() || `${path} is still there`)
}

function run(path: string): Promise<HelperResult> {
	if (process.platform === 'darwin') {
		const script =
			'on run argv\nset found to POSIX file (item 1 of argv) as alias\ntell application "Finder" to delete found\nend run'
		return runHelper('osascript', ['-e', script, path], AbortSignal.timeout(TIMEOUT_MS))
	}
	if (process.platform === 'win32') {
		const data = Buffer.from(path).toString('base64')
		// `AllDialogs` lets Windows ask the user before it deletes a file for good, on a disk that has no recycle bin.
		const script = `Add-Type -AssemblyName Microsoft.VisualBasic; $p = [Text.Encoding]::UTF8.GetString([Convert]::FromBase64String('${data}')); [Microsoft.VisualBasic.FileIO.FileSystem]::DeleteFile($p, 'AllDialogs', 'SendToRecycleBin', 'ThrowException')`
		return runPowerShell(['-STA', '-Command', script], AbortSignal.timeout(TIMEOUT_MS))
	}
	const gio = findProgram('gio')
	if (gio) return runHelper(gio, ['trash', path], AbortSignal.timeout(TIMEOUT_MS))
	const trashPut = findProgram('trash-put')
	if (trashPut) return runHelper(trashPut, [path], AbortSignal.timeout(TIMEOUT_MS))
	throw new Error('Install gio or trash-cli')
}
