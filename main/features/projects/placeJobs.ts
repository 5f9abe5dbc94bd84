import * as z from 'zod'
import type { JobRecord } from '#shared'
import { validatedProcedure } from '../../ipc/procedures'
import { generateText } from '../ai/aiService'
import { findProjectId } from '../canvas/projects'
import { pendingChains } from '../jobs/chains/pendingChains'
import { jobEngine } from '../jobs/jobEngine'
import { jobStore } from '../jobs/jobStore'
import { setStoryboardDesk } from '../jobs/storyboardDesk'
import { lastLook } from './lastLook'

const text = z.string()
const texts = z.array(text)
const succeeded = { success: true }

/** The jobs for the places of one storyboard, wherever their results go. */
export const placeJobs = {
	listPlacedPictures: validatedProcedure(z.object({ projectId: text }), async ({ projectId }) =>
		jobStore.placedPictures(await findProjectId(projectId)),
	),
	/** Their pictures have come to their places. */
	markTaken: validatedProcedure(texts, async (ids) => {
		await Promise.all(
			ids.map(async (id) => {
				const result = { ...(await jobStore.get(id))?.result, isTaken: true }
				await jobStore.update(id, { result }, ({ status }) => status === 'completed')
			}),
		)
		return succeeded
	}),
	/** The pictures of a shot go with their slots, and nowhere from a slot that was deleted. */
	setSlots: validatedProcedure(z.array(z.object({ jobId: text, imgIdx: z.int().optional() })), async (places) => {
		await Promise.all(
			places.map(async ({ jobId, imgIdx = null }) => {
				const job = await jobStore.get(jobId)
				if (job) await jobStore.update(jobId, { input: { ...job.input, imgIdx } })
			}),
		)
		return succeeded
	}),
	/** Nothing more of these batches is ordered. Answers how much of them is on its way, and will be paid. */
	takeBack: validatedProcedure(z.object({ batches: texts }), async ({ batches }) => {
		const isMeant = ({ input }: Pick<JobRecord, 'input'>) => batches.includes(String(input.batch))
		// Films first: they would begin with the pictures that are done in this moment.
		await pendingChains.cancel(isMeant)
		return { underWay: await jobEngine.takeBack(isMeant) }
	}),
}

setStoryboardDesk({
	...lastLook,
	writeText: async (request) => (await generateText(request)).text,
})
