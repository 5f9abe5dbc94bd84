import * as z from 'zod'
import { findDownloadFolder } from '../../core/desktop'
import { wrapped } from '../../core/errors'
import { validatedProcedure } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'
import { saveDownload } from './saveDownload'

const File = z.object({ name: z.string().min(1), content: z.instanceof(Uint8Array) })

/** Files that people take out of the app. The browser's own downloads ask questions and replace files of the same name. */
export const downloadsRouter = {
	save: validatedProcedure(File, ({ name, content }) =>
		wrapped(async () => ({ path: await saveDownload(await findDownloadFolder(), name, content) })),
	),
	/** Has the canvas window say where the file is, for windows that close. */
	announce: validatedProcedure(z.object({ path: z.string().optional() }), ({ path }) => {
		broadcast('downloads:saved', { path })
		return { success: true }
	}),
}
