/*
 * Returns the text of exactly one source. The extraction code is imported when a request comes,
 * not with the router.
 */
import * as z from 'zod'
import { validatedProcedure } from '../../ipc/procedures'
import { DOCUMENT_SOURCE, hasOneSource, ONE_SOURCE } from './documentSource'

export const documentsRouter = {
	extractText: validatedProcedure(z.object(DOCUMENT_SOURCE).refine(hasOneSource, ONE_SOURCE), async (source) => {
		const { extractDocumentText } = await import('./extractDocumentText')
		return await extractDocumentText(source)
	}),
}
