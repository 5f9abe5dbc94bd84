import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { runPowerShell } from './runHelper'

/** The user's download folder, which may have been moved or renamed. */
export async function findDownloadFolder(): Promise<string> {
	const moved = process.platform === 'win32' ? await askWindows() : readUserFolders()
	return moved || join(homedir(), 'Downloads')
}

const WINDOWS_QUESTION =
	"[Console]::OutputEncoding = [Text.Encoding]::UTF8; (New-Object -ComObject Shell.Application).NameSpace('shell:Downloads').Self.Path"

const askWindows = () =>
	runPowerShell(['-Command', WINDOWS_QUESTION], AbortSignal.timeout(10_000)).then(
		({ output }) => output.trim(),
		() => undefined,
	)

/** Reads `user-dirs.dirs`, where Linux desktops store the paths of the user's folders. */
function readUserFolders(): string | undefined {
	const folder = process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
	try {
		return downloadFolderIn(readFileSync(join(folder, 'user-dirs.dirs'), 'utf8'))
	} catch {
		return undefined
	}
}

/**
 * Finds the download folder in the text of `user-dirs.dirs`, which is a shell script. The home folder itself means that
 * the user has no download folder.
 */
export function downloadFolderIn(file: string): string | undefined {
	const written = /^\s*XDG_DOWNLOAD_DIR="(.*)"/m.exec(file)?.[1]?.replace(/\\(.)/g, '$1')
	const path = written?.replace(/^\$HOME(?=\/|$)/, homedir()).replace(/\/+$/, '')
	return path?.startsWith('/') && path !== homedir() ? path : undefined
}
