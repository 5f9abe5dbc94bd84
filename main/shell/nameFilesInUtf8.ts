import { spawnSync } from 'node:child_process'

/**
 * Makes the programs that this process starts use UTF-8, as Node.js always does for file names. In another encoding,
 * they wouldn't find files with names beyond ASCII, and would refuse such texts.
 */
export function nameFilesInUtf8(): void {
	if (process.platform !== 'linux') return
	const { stdout } = spawnSync('locale', ['charmap'], { encoding: 'utf8' })
	if (stdout && stdout.trim() !== 'UTF-8') process.env.LC_ALL = 'C.UTF-8'
}
