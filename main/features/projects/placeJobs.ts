import * as z from 'zod'
import { isReason, type JobRecord } from '#shared'
import { validatedProcedure } from '../../ipc/procedures'
import { generateText } from '../ai/aiService'
import { findProjectId } from '../canvas/projects'
import { pendingChains } from '../jobs/chains/pendingChains'
import { jobEngine } from '../jobs/jobEngine'
import { jobStore } from '../jobs/jobStore'
import { setStoryboardDesk, withWriter } from '../jobs/storyboardDesk'
import { lastLook } from './lastLook'

const text = z.string()
const texts = z.array(text)
const succeeded = { success: true }

/** What a storyboard asks and tells the queue about the jobs that it has ordered. */
export const placeJobs = {
	listPlacedPictures: validatedProcedure(z.object({ projectId: text }), async ({ projectId }) =>
		jobStore.placedPictures(await findProjectId(projectId)),
	),
	/** Notes that the storyboard has put the pictures of these jobs into their places. */
	markTaken: validatedProcedure(texts, async (ids) => {
		await Promise.all(
			ids.map(async (id) => {
				const result = { ...(await jobStore.get(id))?.result, isTaken: true }
				await jobStore.update(id, { result }, ({ status }) => status === 'completed')
			}),
		)
		return succeeded
	}),
	/**
	 * Gives jobs the new slots of their pictures, after the user has moved or deleted slots of a shot. Without `imgIdx`
	 * the slot was deleted, so the picture has no place.
	 */
	setSlots: validatedProcedure(z.array(z.object({ jobId: text, imgIdx: z.int().optional() })), async (places) => {
		await Promise.all(
			places.map(async ({ jobId, imgIdx = null }) => {
				const job = await jobStore.get(jobId)
				if (job) await jobStore.update(jobId, { input: { ...job.input, imgIdx } })
			}),
		)
		return succeeded
	}),
	/**
	 * Cancels all orders of these batches that weren't sent yet. Returns how many others are under way, and may cost
	 * money.
	 */
	takeBack: validatedProcedure(z.object({ batches: texts }), async ({ batches }) => {
		const isMeant = ({ input }: Pick<JobRecord, 'input'>) => batches.includes(String(input.batch))
		// Waiting films are cancelled first. Otherwise one could still begin, because its picture has just been finished.
		await pendingChains.cancel(isMeant)
		return { underWay: await jobEngine.takeBack(isMeant) }
	}),
}

setStoryboardDesk({
	...lastLook,
	asOfNow: async (input) => await withWriter(await lastLook.asOfNow(input)),
	async writeText(request) {
		try {
			return (await generateText(request)).text
		} catch (error) {
			if (isReason(error, 'noReply', 'noText', 'answerCutOff')) return undefined
			throw error
		}
	},
})
