import { errorText } from '#shared'
import { writeKept } from './keptWrites'
import { wantsToTryAgain } from './wantsToTryAgain'
import { wording } from './wording'

/**
 * Tries failed writes again before the app ends, because their data would be lost. If they fail again, the user can
 * free disk space and retry.
 */
export async function saveBeforeEnd(): Promise<void> {
	let isLastTry = false
	for (let failure = await writeKept(); failure && !isLastTry; failure = await writeKept()) {
		const say = await wording()
		const message = say(
			'最后的改动还没有保存。请腾出磁盘空间后重试，否则这些改动会丢失。',
			'Your last changes are not saved. Make room on the disk and try again, or they will be lost.',
		)
		isLastTry = !(await wantsToTryAgain({
			message: `${message}\n\n${errorText(failure)}`,
			goOn: say('仍要退出', 'Quit anyway'),
			risk: 'The last changes may be lost: the disk does not take them',
		}))
	}
}
