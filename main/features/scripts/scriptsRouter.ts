import * as z from 'zod'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { scriptsStore } from './store'

/** All scripts belong to the one project. */
const InProject = z.object({ projectId: z.string() })

export const scriptsRouter = {
	get: invokeProcedure(async (_context, id: string) => (await scriptsStore.get(id)) ?? null),
	latestForProject: validatedProcedure(InProject, async () => (await scriptsStore.list())[0] ?? null),
	listForProject: validatedProcedure(InProject, () => scriptsStore.list()),
}
