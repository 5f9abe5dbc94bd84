import * as z from 'zod'
import { validatedProcedure } from '../../ipc/procedures'
import { DOCUMENT_SOURCE, hasOneSource, ONE_SOURCE } from '../documents/documentSource'
import { ScriptParseRequest } from '../scripts/requests'
import { findStoryboard } from './store'

/** Reads a screenplay into a project. The code for this is imported late, so that the app starts faster. */
export const parseIntoProject = validatedProcedure(ScriptParseRequest, async (request) => {
	const { runScriptParse } = await import('./runScriptParse')
	return await runScriptParse(request)
})

const InProject = { projectId: z.string().optional() }

/** What reading a screenplay would change in the newest script. */
export const foreseeParse = validatedProcedure(
	z.object({ ...DOCUMENT_SOURCE, ...InProject }).refine(hasOneSource, ONE_SOURCE),
	async (source) => {
		const { foreseeDraft } = await import('./foreseeDraft')
		return await foreseeDraft(source)
	},
)

/**
 * Restores the draft before the last one. Returns `false` if that isn't possible any more, such as after a restart of
 * the app.
 */
export const undoParse = validatedProcedure(z.object(InProject), async ({ projectId }) => {
	const { undoDraft } = await import('./keepDraft')
	return await undoDraft(await findStoryboard(projectId))
})
