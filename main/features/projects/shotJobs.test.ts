import { expect, test } from 'vitest'
import { jobStore } from '../jobs/jobStore'
import { shotJobs } from './shotJobs'

const context = { senderId: 1 }
/** The open one. */
const projectId = 'default-project'

test('the pictures of shots are listed with their place, the newest first', async () => {
	const made = { type: 'image_gen', status: 'completed', progress: 100, attempts: 0 } as const
	const shots = [
		{ input: { projectId, shotId: 's1', imgIdx: 0 }, result: { assetUrls: ['a', 'b'], assetUrl: 'c' } },
		{ input: { projectId, shotId: 's2' }, result: { assetUrl: 'd' } },
		{ input: { projectId, shotId: 's3' }, result: {} },
		{ input: {}, result: { assetUrl: 'e' } },
	]
	for (const [createdAt, shot] of shots.entries())
		await jobStore.create({ ...made, ...shot, id: `${createdAt}`, createdAt })
	expect(await shotJobs.listShotImages.handle([{ projectId: 'any' }], context)).toEqual([
		{ shotId: 's2', imgIdx: null, assetUrl: 'd', createdAt: 1 },
		{ shotId: 's1', imgIdx: 0, assetUrl: 'a', createdAt: 0 },
	])
	expect(await shotJobs.listShotVideos.handle([{ projectId: 'any' }], context)).toEqual([])
})

test('other jobs never crowd out those of shots, whose films are listed as long as they are being made too', async () => {
	const job = { progress: 0, attempts: 0, result: { assetUrl: 'film' } }
	const films = [
		{ ...job, id: 'done', type: 'video_gen', status: 'completed', input: { projectId, shotId: 's1' }, createdAt: 100 },
		{
			...job,
			id: 'open',
			type: 'video_gen',
			status: 'active',
			result: {},
			input: { projectId, shotId: 's1' },
			createdAt: 101,
		},
	] as const
	const others = Array.from({ length: 501 }, (_, index) => ({
		...({ ...job, id: `other ${index}`, type: 'video_gen', status: 'completed' } as const),
		...{ input: {}, createdAt: 200 + index },
	}))
	await jobStore.importJobs([...films, ...others])
	const project: [{ projectId: string }] = [{ projectId: 'any' }]
	expect(await shotJobs.listShotVideos.handle(project, context)).toMatchObject([{ shotId: 's1', assetUrl: 'film' }])
	expect(await shotJobs.listShotFilms.handle(project, context)).toMatchObject([
		{ jobId: 'open', status: 'active' },
		{ jobId: 'done', status: 'completed', assetUrl: 'film' },
	])
})
