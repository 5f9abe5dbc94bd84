import { whyOf } from '#shared'
import { translateReason } from '../core/locale'
import { MendLink } from '../frame/windows/MendLink'
import { toast } from '../ui'

/** Does what a plugin has put behind a button, key or menu. Whoever pressed it is told when that fails. */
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
