import * as z from 'zod'
import { validatedProcedure } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'

/** Pages keep the language themselves; the main process only tells the other windows. */
export const localeRouter = {
	set: validatedProcedure(z.enum(['zh-CN', 'en-US']), (locale, { senderId }) => {
		broadcast('locale:changed', locale, { except: senderId })
		return { success: true }
	}),
}
