import { rm, statfs, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { newUuid } from '#shared'
import { userDataDir } from './paths'
import { wantsToTryAgain } from './wantsToTryAgain'
import { wording } from './wording'

/** The browser may write about this much when it starts, most of it a new copy of what the pages have stored. */
const NEEDED_BYTES = 16 << 20

/**
 * Asks the user to free disk space if there is too little. Call this before the browser starts: if it can't write then,
 * it deletes all that the pages have stored, such as templates, drafts of prompts and the theme.
 */
export async function askForRoom(): Promise<void> {
	let isAsking = true
	while (isAsking && !(await hasRoom())) {
		const say = await wording()
		isAsking = await wantsToTryAgain({
			message: say(
				'磁盘空间不足。请先腾出空间，否则模板和设置会丢失。',
				'The disk is full. Make room first, or your templates and settings will be lost.',
			),
			goOn: say('仍要打开', 'Open anyway'),
			risk: 'Templates and settings may be lost: the disk is full',
		})
	}
}

async function hasRoom(): Promise<boolean> {
	const { bavail, bsize } = await statfs(userDataDir)
	if (bavail * bsize < NEEDED_BYTES) return false
	// The user may have used up a quota, which `statfs` doesn't tell.
	const trial = join(userDataDir, `room.${process.pid}-${newUuid()}.tmp`)
	try {
		await writeFile(trial, 'x')
		return true
	} catch {
		return false
	} finally {
		await rm(trial, { force: true })
	}
}
