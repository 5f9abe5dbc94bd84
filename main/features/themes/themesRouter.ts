import * as z from 'zod'
import { applyThemeToWindows } from '../../core/windowManager'
import { validatedProcedure } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'
import { listThemes } from './themeList'
import { readThemePrefs, sanitizeThemePrefs, writeThemePrefs } from './themePrefsStore'
import { giveThemeToWindows } from './windowTheme'

const themeId = z.string().min(1).max(64)
const themePrefs = z.object({ mode: z.enum(['dark', 'light', 'auto']), lightTheme: themeId, darkTheme: themeId })

export const themesRouter = {
	list: validatedProcedure(z.object({}), async () => ({ themes: await listThemes() })),

	getPrefs: validatedProcedure(z.object({}), readThemePrefs),

	setPrefs: validatedProcedure(themePrefs, async (wanted, { senderId }) => {
		const prefs = sanitizeThemePrefs(wanted, await listThemes())
		await writeThemePrefs(prefs)
		await giveThemeToWindows(prefs)
		broadcast('theme:changed', prefs, { except: senderId })
		applyThemeToWindows()
		return { prefs }
	}),
}
