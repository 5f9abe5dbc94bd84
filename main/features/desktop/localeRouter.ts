/*
 * Accepts one of two locales, tells the pages other than the sender, and answers once `keepLocale`
 * has finished.
 */
import * as z from 'zod'
import { keepLocale } from '../../core/wording'
import { validatedProcedure } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'

export const localeRouter = {
	set: validatedProcedure(z.enum(['zh-CN', 'en-US']), async (locale, { senderId }) => {
		broadcast('locale:changed', locale, { except: senderId })
		await keepLocale(locale)
		return { success: true }
	}),
}
