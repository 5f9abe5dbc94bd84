/*
 * Answers the theme requests of pages. Each input is checked against its schema before the handler
 * passes it to the module that does the work. Changing the choice also updates the windows and
 * tells the other pages.
 */
import * as z from 'zod'
import { wrapped } from '../../core/errors'
import { applyThemeToWindows } from '../../core/windowManager'
import { validatedProcedure } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'
import { repository } from '../marketplace/registry'
import { exportThemeAsPlugin, themeExport } from './exportThemeAsPlugin'
import { previewMarketTheme } from './previewMarketTheme'
import { listThemes } from './themeList'
import { readThemePrefs, storeThemePrefs } from './themePrefsStore'
import { giveThemeToWindows } from './windowTheme'

/**
 * Checks only the form. Whether the theme exists is decided when the choice is stored.
 */
const themeId = z.string().min(1).max(64)
const themePrefs = z.object({ mode: z.enum(['dark', 'light', 'auto']), lightTheme: themeId, darkTheme: themeId })

export const themesRouter = {
	list: validatedProcedure(z.object({}), async () => ({ themes: await listThemes() })),

	getPrefs: validatedProcedure(z.object({}), readThemePrefs),

	setPrefs: validatedProcedure(themePrefs, async (wanted, { senderId }) => {
		// From here on `prefs` counts, not `wanted`, because unknown themes have been replaced.
		// The windows get their slots before `applyThemeToWindows` runs, and the sender is left
		// out of the broadcast, since it gets the same `prefs` as its answer.
		const prefs = await storeThemePrefs(wanted)
		await giveThemeToWindows(prefs)
		broadcast('theme:changed', prefs, { except: senderId })
		applyThemeToWindows()
		return { prefs }
	}),

	previewMarket: validatedProcedure(z.object({ repo: repository }), ({ repo }) => previewMarketTheme(repo)),

	exportCurrent: validatedProcedure(themeExport, (look) => wrapped(() => exportThemeAsPlugin(look))),
}
