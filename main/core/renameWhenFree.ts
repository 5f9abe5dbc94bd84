import { rename } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'

const IN_USE = ['EPERM', 'EACCES', 'EBUSY']
const PATIENCE_MS = 2_000
const TRY_EVERY_MS = 50

/**
 * Renames a file or folder. Windows refuses that while another program, such as a virus scanner, has one of the files
 * open. So on Windows it is tried again for two seconds.
 */
export async function renameWhenFree(from: string, to: string): Promise<void> {
	for (let waitedMs = 0; ; waitedMs += TRY_EVERY_MS) {
		try {
			return await rename(from, to)
		} catch (error) {
			const isInUse = process.platform === 'win32' && IN_USE.includes((error as NodeJS.ErrnoException).code ?? '')
			if (!isInUse || waitedMs >= PATIENCE_MS) throw error
		}
		await pause(TRY_EVERY_MS)
	}
}
