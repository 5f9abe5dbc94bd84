import * as z from 'zod'
import { DOCUMENT_SOURCE, hasOneSource, ONE_SOURCE } from '../documents/documentSource'

export const ScriptParseRequest = z
	.object({
		...DOCUMENT_SOURCE,
		/** The one that is open if none is named. */
		projectId: z.string().optional(),
		/** Made by the page, so that it finds the job again whatever happens meanwhile. */
		jobId: z.uuid().optional(),
		nodeId: z.string().optional(),
		providerId: z.string().optional(),
		model: z.string().optional(),
		/** The scenes come after those that are there. An update decides by itself: it does so with another screenplay. */
		append: z.boolean().optional(),
		/** Goes into the newest script: only what has changed is read, or all of it. Without this a new script is made. */
		update: z.enum(['changes', 'all']).optional(),
	})
	.refine(hasOneSource, ONE_SOURCE)
export type ScriptParseRequest = z.output<typeof ScriptParseRequest>

export const ResegmentRequest = z.object({
	projectId: z.string(),
	sceneId: z.string(),
	sceneHeading: z.string(),
	sceneText: z.string(),
	/** What the person wishes besides. */
	prompt: z.string().optional(),
	providerId: z.string().optional(),
	model: z.string().optional(),
})
export type ResegmentRequest = z.output<typeof ResegmentRequest>
