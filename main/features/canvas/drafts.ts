import * as z from 'zod'
import { readJsonValue, writeJsonFile } from '../../core/jsonFile'
import { promptDraftsFile } from '../../core/paths'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'

const Drafts = z.object({
	/** When the drafts were last stored. */
	at: z.number(),
	byNode: z.record(z.string(), z.string()),
})

/** Prompts that were typed but not sent. The browser stores them too, but a power cut may come before it does. */
export const draftsRouter = {
	load: invokeProcedure(async () => Drafts.safeParse(await readJsonValue(promptDraftsFile)).data ?? null),
	keep: validatedProcedure(Drafts, (drafts) => writeJsonFile(promptDraftsFile, drafts)),
}
