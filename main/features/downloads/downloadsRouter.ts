import * as z from 'zod'
import { findDownloadFolder } from '../../core/desktop'
import { wrapped } from '../../core/errors'
import { validatedProcedure } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'
import { saveDownload } from './saveDownload'

const File = z.object({ name: z.string().min(1), content: z.instanceof(Uint8Array) })

/**
 * Saves files that the user exports. The browser's own downloads aren't used, because the browser may ask the user
 * questions about them.
 */
export const downloadsRouter = {
	save: validatedProcedure(File, ({ name, content }) =>
		wrapped(async () => ({ path: await saveDownload(await findDownloadFolder(), name, content) })),
	),
	/** Makes the canvas window show where a file was saved. Used by windows that close after saving. */
	announce: validatedProcedure(z.object({ path: z.string().optional() }), ({ path }) => {
		broadcast('downloads:saved', { path })
		return { success: true }
	}),
}
