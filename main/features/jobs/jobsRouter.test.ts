import { expect, test } from 'vitest'
import { jobsRouter } from './jobsRouter'

const context = { senderId: 1 }

test('a job keeps what it was asked for, and an estimate needs no provider', async () => {
	const request = { type: 'image_gen', prompt: 'A fox', nodeId: 'n', shotId: '', imgIdx: 0, count: 2 } as const
	const { jobId } = await jobsRouter.enqueue.handle([request], context)
	const job = await jobsRouter.get.handle([jobId], context)
	expect(job).toMatchObject({ type: 'image_gen', nodeId: 'n' })
	expect(job?.input).toEqual({ prompt: 'A fox', typedPrompt: 'A fox', imgIdx: 0, count: 2 })
	const quote = await jobsRouter.estimateCost.handle([{ type: 'video_gen', mode: 'flf' }], context)
	expect(quote).toEqual({ priced: false, reason: 'missing-model' })
	await jobsRouter.cancel.handle([jobId], context)
})
