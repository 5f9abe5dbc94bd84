import * as z from 'zod'
import { DOCUMENT_SOURCE, hasOneSource, ONE_SOURCE } from '../documents/documentSource'

export const ScriptParseRequest = z
	.object({
		...DOCUMENT_SOURCE,
		/** `undefined` means the open project. */
		projectId: z.string().optional(),
		/** The id that the job will have. The page chooses it, so it knows the job from the start. */
		jobId: z.uuid().optional(),
		nodeId: z.string().optional(),
		providerId: z.string().optional(),
		model: z.string().optional(),
		/**
		 * Appends the scenes to the newest script. If this is `undefined`, an update only appends them if they replace no
		 * text of that script.
		 */
		append: z.boolean().optional(),
		/**
		 * Updates the newest script, and reads only new and changed scenes, or all of them. Otherwise a new script is made.
		 */
		update: z.enum(['changes', 'all']).optional(),
	})
	.refine(hasOneSource, ONE_SOURCE)
export type ScriptParseRequest = z.output<typeof ScriptParseRequest>

export const ResegmentRequest = z.object({
	projectId: z.string(),
	sceneId: z.string(),
	sceneHeading: z.string(),
	sceneText: z.string(),
	/** The user's additional wishes. */
	prompt: z.string().optional(),
	providerId: z.string().optional(),
	model: z.string().optional(),
})
export type ResegmentRequest = z.output<typeof ResegmentRequest>
