import * as z from 'zod'
import { readJsonValue, writeJsonFile } from '../../core/jsonFile'
import { promptDraftsFile } from '../../core/paths'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'

const Drafts = z.object({
	/** When they were written last. */
	at: z.number(),
	byNode: z.record(z.string(), z.string()),
})

/** Prompts that were written, but not sent. The browser keeps them too, but writes them too late for a power cut. */
export const draftsRouter = {
	load: invokeProcedure(async () => Drafts.safeParse(await readJsonValue(promptDraftsFile)).data ?? null),
	keep: validatedProcedure(Drafts, (drafts) => writeJsonFile(promptDraftsFile, drafts)),
}
