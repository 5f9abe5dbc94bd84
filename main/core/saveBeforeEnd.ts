import { errorText } from '#shared'
import { dialogs } from './desktop'
import { writeKept } from './keptWrites'
import { wording } from './wording'

/**
 * Writes what the disk has not taken so far. While it still doesn't, the person may make room: what is kept ends with
 * the app. No page is left to ask in.
 */
export async function saveBeforeEnd(): Promise<void> {
	let isLastTry = false
	for (let failure = await writeKept(); failure && !isLastTry; failure = await writeKept()) {
		isLastTry = !(await wantsToTryAgain(failure))
	}
}

async function wantsToTryAgain(failure: unknown): Promise<boolean> {
	try {
		const say = await wording()
		const message = say(
			'最后的改动还没有保存。请腾出磁盘空间后重试，否则这些改动会丢失。',
			'Your last changes are not saved. Make room on the disk and try again, or they will be lost.',
		)
		const answer = await dialogs().question({
			title: 'Vellora',
			message: `${message}\n\n${errorText(failure)}`,
			buttons: [say('重试', 'Try again'), say('仍要退出', 'Quit anyway')],
		})
		return answer === 0
	} catch (error) {
		console.error(
			'[vellora] The last changes may be lost: the disk does not take them, and nobody could be asked.',
			error,
		)
		return false
	}
}
