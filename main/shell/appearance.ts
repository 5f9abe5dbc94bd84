/*
 * Asks a tool of the platform for its colour setting, allows each call one second, and searches
 * the printed text for the sign of a dark theme.
 */
import { findProgram } from './findProgram'
import { runHelper } from './runHelper'

/** Whether the system uses dark colours, asked before any page can tell. */
export async function systemIsDark(): Promise<boolean> {
	try {
		if (process.platform === 'darwin') {
			return (
				await runHelper('defaults', ['read', '-g', 'AppleInterfaceStyle'], AbortSignal.timeout(1_000))
			).output.includes('Dark')
		}
		if (process.platform === 'win32') {
			const key = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize'
			// Without the `m` flag, `$` stands for the end of the whole output: ` 0x0` before a
			// final line break counts as dark, ` 0x1` doesn't.
			return / 0x0\s*$/.test(
				(await runHelper('reg', ['query', key, '/v', 'AppsUseLightTheme'], AbortSignal.timeout(1_000))).output,
			)
		}
		const gsettings = findProgram('gsettings')
		if (!gsettings) return false
		return (
			await runHelper(gsettings, ['get', 'org.gnome.desktop.interface', 'color-scheme'], AbortSignal.timeout(1_000))
		).output.includes('dark')
	} catch {
		return false
	}
}
