/*
 * Exposes the style store to pages, checking input first and passing each change through
 * `notifyStylesChanged`.
 */
import * as z from 'zod'
import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { notifyStylesChanged } from '../../ipc/push'
import { listStyles, removeStyle, StyleInput, upsertStyle } from './styleStore'

export const stylesRouter = {
	list: invokeProcedure(() => listStyles()),
	upsert: validatedProcedure(StyleInput, (input) => wrapped(() => notifyStylesChanged(upsertStyle(input)))),
	remove: validatedProcedure(z.string(), (id) =>
		wrapped(async () => {
			// Awaited, so a failed removal rejects here and `success` is not returned.
			await notifyStylesChanged(removeStyle(id))
			return { success: true }
		}),
	),
}
