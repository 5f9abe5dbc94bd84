/*
 * Lets callers read the spans of one trace by its id, which can't be empty, or empty the store.
 */
import * as z from 'zod'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { spanStore } from './spanStore'

export const traceRouter = {
	query: validatedProcedure(z.object({ traceId: z.string().min(1) }), ({ traceId }) => spanStore.spansOf(traceId)),
	/** Deletes the traces of all agents. */
	clear: invokeProcedure(() => spanStore.clear()),
}
