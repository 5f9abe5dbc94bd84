import * as z from 'zod'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { ScriptParseRequest } from './requests'
import { scriptsStore } from './store'

/** All scripts belong to the one project. */
const InProject = z.object({ projectId: z.string() })

export const scriptsRouter = {
	parse: validatedProcedure(ScriptParseRequest, async (request) => {
		// Loaded when it is needed: the start of the app doesn't wait for it.
		const { runScriptParse } = await import('./runScriptParse')
		return await runScriptParse(request)
	}),
	get: invokeProcedure(async (_context, id: string) => (await scriptsStore.get(id)) ?? null),
	latestForProject: validatedProcedure(InProject, async () => (await scriptsStore.list())[0] ?? null),
	listForProject: validatedProcedure(InProject, () => scriptsStore.list()),
}
