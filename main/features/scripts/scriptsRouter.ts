/*
 * Answers requests for stored screenplays: one by its id, or a project's newest, or its whole
 * list. Scripts pass through `shown` before they leave, and a missing one becomes `null`.
 */
import * as z from 'zod'
import type { ScriptRecord } from '#shared'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { findScript, findScripts } from './store'

const InProject = z.object({ projectId: z.string() })

/** The script without the scenes of its earlier drafts (`former`), which pages don't need. */
const shown = ({ former: _, ...script }: ScriptRecord): ScriptRecord => script

export const scriptsRouter = {
	get: invokeProcedure(async (_context, id: string) => {
		const script = await findScript(id)
		return script ? shown(script) : null
	}),
	latestForProject: validatedProcedure(InProject, async ({ projectId }) => {
		// The store keeps the newest script first, so the first element is the latest.
		const [newest] = await (await findScripts(projectId)).list()
		return newest ? shown(newest) : null
	}),
	listForProject: validatedProcedure(InProject, async ({ projectId }) =>
		(await (await findScripts(projectId)).list()).map(shown),
	),
}
