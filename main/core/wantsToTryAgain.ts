import { dialogs } from './desktop'
import { wording } from './wording'

interface Trouble {
	message: string
	/** The button for going on without another try. */
	goOn: string
	/** What the log says if no dialog can be shown. */
	risk: string
}

/** Asks in a system dialog, because no page is open that could ask. Returns `false` if no dialog can be shown. */
export async function wantsToTryAgain({ message, goOn, risk }: Trouble): Promise<boolean> {
	try {
		const say = await wording()
		const answer = await dialogs().question({ title: 'Vellora', message, buttons: [say('重试', 'Try again'), goOn] })
		return answer === 0
	} catch (error) {
		console.error(`[vellora] ${risk}, and nobody could be asked.`, error)
		return false
	}
}
