import * as z from 'zod'
import type { ScriptRecord } from '#shared'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { scriptsStore } from './store'

/** All scripts belong to the one project. */
const InProject = z.object({ projectId: z.string() })

/** What former drafts had is for the next one alone. */
const shown = ({ former: _, ...script }: ScriptRecord): ScriptRecord => script

export const scriptsRouter = {
	get: invokeProcedure(async (_context, id: string) => {
		const script = await scriptsStore.get(id)
		return script ? shown(script) : null
	}),
	latestForProject: validatedProcedure(InProject, async () => {
		const [newest] = await scriptsStore.list()
		return newest ? shown(newest) : null
	}),
	listForProject: validatedProcedure(InProject, async () => (await scriptsStore.list()).map(shown)),
}
