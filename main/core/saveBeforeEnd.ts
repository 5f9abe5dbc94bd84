import { errorText } from '#shared'
import { dialogs } from './desktop'
import { writeKept } from './keptWrites'
import { wording } from './wording'

/**
 * Tries failed writes again before the app ends, because their data would be lost. If they fail again, the user can
 * free disk space and retry. The pages are closed by now, so a system dialog asks.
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
