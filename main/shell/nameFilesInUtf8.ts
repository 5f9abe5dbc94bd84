import { spawnSync } from 'node:child_process'

/**
 * Node.js names files in UTF-8 whatever the system's language. Where that is missing, or is written otherwise, the programs
 * that this process starts would look for other files, and refuse texts that aren't plain English.
 */
export function nameFilesInUtf8(): void {
	if (process.platform !== 'linux') return
	const { stdout } = spawnSync('locale', ['charmap'], { encoding: 'utf8' })
	if (stdout && stdout.trim() !== 'UTF-8') process.env.LC_ALL = 'C.UTF-8'
}
