import * as z from 'zod'
import { validatedProcedure } from '../../ipc/procedures'
import { DOCUMENT_SOURCE, hasOneSource, ONE_SOURCE } from '../documents/documentSource'
import { ScriptParseRequest } from '../scripts/requests'
import { findStoryboard } from './store'

/** Loaded when they are needed: the start of the app doesn't wait for them. */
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

/** Puts back the draft before the last one; false when something else has come since. */
export const undoParse = validatedProcedure(z.object(InProject), async ({ projectId }) => {
	const { undoDraft } = await import('./keepDraft')
	return await undoDraft(await findStoryboard(projectId))
})
