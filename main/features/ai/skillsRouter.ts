/*
 * Answers a call without input with the skills that `#skills` lists.
 */
import { listSkills } from '#skills'
import { invokeProcedure } from '../../ipc/procedures'

export const skillsRouter = {
	list: invokeProcedure(() => listSkills()),
}
