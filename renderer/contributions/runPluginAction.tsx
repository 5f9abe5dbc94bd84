import { whyOf } from '#shared'
import { translateReason } from '../core/locale'
import { MendLink } from '../frame/windows/MendLink'
import { toast } from '../ui'

/** Runs the action of a plugin's button, key or menu entry. If the action fails, a notice tells the user why. */
export async function runPluginAction(action: () => unknown): Promise<void> {
	try {
		await action()
	} catch (error) {
		console.error('[plugin] action failed:', error)
		const why = whyOf(error)
		const message = (
			<>
				{translateReason(why)}
				<MendLink why={why} />
			</>
		)
		toast(message, 'error', { id: 'plugin-action' })
	}
}
