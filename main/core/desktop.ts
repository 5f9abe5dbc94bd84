import { findDownloadFolder, moveToBin, openExternal as openInSystemBrowser, type Shell, systemDialogs } from '../shell'
import { userDataDir } from './paths'

export { findDownloadFolder, moveToBin }

let running: Shell | undefined

/** The desktop shell of this process. `main.ts` sets it before it starts anything that needs it. */
export function desktop(): Shell {
	if (!running) throw new Error('The desktop shell has not started')
	return running
}

export function setDesktop(shell: Shell): void {
	running = shell
}

export const dialogs = systemDialogs

export const openExternal = (url: string): Promise<void> => openInSystemBrowser(url, userDataDir)
