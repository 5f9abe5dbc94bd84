import { readlinkSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { isWithProfile } from '../chromium'
import { runHelper } from '../runHelper'

/** Asks a browser to quit as its user would. Only its main process gets the signal, so that it can store its data. */
export function closeGently(pid: number): void {
	if (process.platform === 'win32') void runHelper('taskkill', ['/pid', String(pid)]).catch(() => {})
	else signal(pid, 'SIGINT')
}

const PATIENCE_MS = 10_000

/**
 * Ends a browser that a killed app has left running with this profile, because no other could open the profile. Does
 * nothing on Windows.
 */
export async function endLeftover(profileDir: string): Promise<void> {
	const pid = await leftoverOf(profileDir)
	if (pid === undefined) return
	closeGently(pid)
	for (let waited = 0; waited < PATIENCE_MS; waited += 100) {
		await pause(100)
		if (!signal(pid, 0)) return
	}
	signal(pid, 'SIGKILL')
}

async function leftoverOf(profileDir: string): Promise<number | undefined> {
	if (process.platform === 'win32') return undefined
	const pid = Number(/-(\d+)$/.exec(linkTarget(join(profileDir, 'SingletonLock')))?.[1])
	// After a power cut, this process id may belong to any program.
	if (!pid || !signal(pid, 0)) return undefined
	const { output } = await runHelper('ps', ['-ww', '-o', 'args=', '-p', String(pid)])
	return isWithProfile(output, profileDir) ? pid : undefined
}

function linkTarget(path: string): string {
	try {
		return readlinkSync(path)
	} catch {
		return ''
	}
}

/** False when there is no such process, or it belongs to another user. */
function signal(pid: number, name: NodeJS.Signals | 0): boolean {
	try {
		return process.kill(pid, name)
	} catch {
		return false
	}
}

const WINDOWS_OF = `
ObjC.import('CoreGraphics')
const shown = ObjC.deepUnwrap(ObjC.castRefToObject($.CGWindowListCopyWindowInfo($.kCGWindowListOptionAll, 0)))
const isWindow = (window, pid) =>
	window.kCGWindowOwnerPID === pid && window.kCGWindowLayer === 0 && window.kCGWindowBounds.Height > 100
function run([pid]) {
	return shown.some((window) => isWindow(window, Number(pid)))
}`

/** Whether a program has a window, which may be minimised. Only works on macOS. */
export async function hasWindow(pid: number): Promise<boolean> {
	const { code, output } = await runHelper('osascript', ['-l', 'JavaScript', '-e', WINDOWS_OF, String(pid)])
	// If this can't be found out, the answer is `true`, so that no window of the user is closed.
	return code !== 0 || output.trim() === 'true'
}
