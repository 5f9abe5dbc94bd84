import { validatedProcedure } from '../../ipc/procedures'
import { ScriptParseRequest } from '../scripts/requests'

/** Loaded when it is needed: the start of the app doesn't wait for it. */
export const parseIntoProject = validatedProcedure(ScriptParseRequest, async (request) => {
	const { runScriptParse } = await import('./runScriptParse')
	return await runScriptParse(request)
})
