import { errorText } from '#shared'
import { dialogs } from './desktop'
import { writeKept } from './keptWrites'

const TRY_AGAIN = 0

/**
 * Writes what the disk has not taken so far. While it still doesn't, the person may make room: what is kept ends with
 * the app. No page is left to ask in, or to tell the language.
 */
export async function saveBeforeEnd(): Promise<void> {
	try {
		for (let failure = await writeKept(); failure; failure = await writeKept()) {
			const answer = await dialogs().question({
				title: 'Vellora',
				message: [
					'最后的改动还没有保存。请腾出磁盘空间后重试，否则这些改动会丢失。',
					'Your last changes are not saved. Make room on the disk and try again, or they will be lost.',
					errorText(failure),
				].join('\n\n'),
				buttons: ['重试 / Try again', '仍要退出 / Quit anyway'],
			})
			if (answer !== TRY_AGAIN) return
		}
	} catch (error) {
		console.error('[vellora] The last changes are lost: the disk did not take them, and nobody could be asked.', error)
	}
}
