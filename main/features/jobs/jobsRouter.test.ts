import { expect, test } from 'vitest'
import { jobStore } from './jobStore'
import { jobsRouter } from './jobsRouter'

const context = { senderId: 1 }

test('a job keeps what it was asked for, and an estimate needs no provider', async () => {
	const request = { type: 'image_gen', prompt: 'A fox', nodeId: 'n', shotId: '', imgIdx: 0, count: 2 } as const
	const { jobId } = await jobsRouter.enqueue.handle([request], context)
	const job = await jobsRouter.get.handle([jobId], context)
	expect(job).toMatchObject({ type: 'image_gen', nodeId: 'n' })
	expect(job?.input).toEqual({ prompt: 'A fox', imgIdx: 0, count: 2 })
	const quote = await jobsRouter.estimateCost.handle([{ type: 'video_gen', mode: 'flf' }], context)
	expect(quote).toEqual({ priced: false, reason: 'missing-model' })
	await jobsRouter.cancel.handle([jobId], context)
})

test('the pictures of shots are listed with their place, the newest first', async () => {
	const made = { type: 'image_gen', status: 'completed', progress: 100, attempts: 0 } as const
	const shots = [
		{ input: { shotId: 's1', imgIdx: 0 }, result: { assetUrls: ['a', 'b'], assetUrl: 'c' } },
		{ input: { shotId: 's2' }, result: { assetUrl: 'd' } },
		{ input: { shotId: 's3' }, result: {} },
		{ input: {}, result: { assetUrl: 'e' } },
	]
	for (const [createdAt, shot] of shots.entries())
		await jobStore.create({ ...made, ...shot, id: `${createdAt}`, createdAt })
	expect(await jobsRouter.listShotImages.handle([{ projectId: 'any' }], context)).toEqual([
		{ shotId: 's2', imgIdx: null, assetUrl: 'd', createdAt: 1 },
		{ shotId: 's1', imgIdx: 0, assetUrl: 'a', createdAt: 0 },
	])
	expect(await jobsRouter.listShotVideos.handle([{ projectId: 'any' }], context)).toEqual([])
})

test('other jobs never crowd out those of shots, whose films are listed as long as they are being made too', async () => {
	const job = { progress: 0, attempts: 0, result: { assetUrl: 'film' } }
	const films = [
		{ ...job, id: 'done', type: 'video_gen', status: 'completed', input: { shotId: 's1' }, createdAt: 100 },
		{ ...job, id: 'open', type: 'video_gen', status: 'active', result: {}, input: { shotId: 's1' }, createdAt: 101 },
	] as const
	const others = Array.from({ length: 501 }, (_, index) => ({
		...({ ...job, id: `other ${index}`, type: 'video_gen', status: 'completed' } as const),
		...{ input: {}, createdAt: 200 + index },
	}))
	await jobStore.importJobs([...films, ...others])
	const project: [{ projectId: string }] = [{ projectId: 'any' }]
	expect(await jobsRouter.listShotVideos.handle(project, context)).toMatchObject([{ shotId: 's1', assetUrl: 'film' }])
	expect(await jobsRouter.listShotFilms.handle(project, context)).toMatchObject([
		{ jobId: 'open', status: 'active' },
		{ jobId: 'done', status: 'completed', assetUrl: 'film' },
	])
})
