import { expect, test, vi } from 'vitest'
import { blankShot, type JobRecord, pendingAssetUrl, type ScriptRecord } from '#shared'
import { createProject, deleteProject } from '../canvas/projects'
import { orderJobs } from '../jobs/chains/orderJob'
import { jobStore } from '../jobs/jobStore'
import { storyboardDesk } from '../jobs/storyboardDesk'
import { placeJobs } from './placeJobs'
import { shotJobs } from './shotJobs'
import { findStoryboard } from './store'

const context = { senderId: 1 }

test('pictures go with their slots, and nobody pays for places that are gone', async () => {
	const { activeProjectId: projectId } = await createProject('Film')
	const storyboard = await findStoryboard(projectId)
	const scene = { index: 0, heading: 'SEA', shots: [1, 2].map((number) => ({ ...blankShot(), number })) }
	const script = { id: 's', createdAt: 1, updatedAt: 1, rawText: '', result: { title: '', scenes: [scene] } }
	await storyboard.scripts.putFirst(script as unknown as ScriptRecord)
	const [kept, deleted] = ['EP01-S01-001', 'EP01-S01-002']
	await storyboard.update(() => ({ shots: { S01: [{ ...blankShot(), number: 1 }] } }))

	const order = (id: string, input: object): JobRecord => ({
		...{ id, type: 'image_gen', status: 'queued', progress: 0, attempts: 0, createdAt: 1, origin: 'storyboard' },
		input: { projectId, ...input },
	})
	await jobStore.create(order('first', { shotId: kept, imgIdx: 0 }))
	await jobStore.create(order('second', { shotId: kept, imgIdx: 1 }))
	const moves = [{ from: 0 }, { from: 1, to: 0 }]
	await placeJobs.moveSlots.handle([{ projectId, shotId: kept, moves }], context)
	const inputs = await Promise.all(['first', 'second'].map(async (id) => (await jobStore.get(id))!.input))
	const isGone = (input: object) => storyboardDesk().isPlaceGone({ projectId, ...input })
	expect(await Promise.all([...inputs, { shotId: deleted, imgIdx: 0 }, { entityId: 'prop:lamp' }].map(isGone))).toEqual(
		[...[true, false, true, false]],
	)
	await deleteProject(projectId)
	expect(await isGone({ entityId: 'prop:lamp' })).toBe(true)
})

test('films that wait for their first frames are listed, and can be taken back without a trace', async () => {
	const project = { projectId: (await findStoryboard()).projectId }
	const film = { shotId: 'EP01-S01-001', imageAssetUrl: pendingAssetUrl('frame'), batch: 'press', ...project }
	await jobStore.create({
		...{ id: 'frame', type: 'image_gen', status: 'active', progress: 0, attempts: 0, createdAt: 1 },
		input: { batch: 'press' },
	})
	await orderJobs([{ jobId: 'film', type: 'video_gen', origin: 'storyboard', input: film }])
	const listFilms = () => shotJobs.listShotFilms.handle([project], context)
	expect(await listFilms()).toMatchObject([{ jobId: 'film', status: 'queued', batch: 'press' }])
	expect(await placeJobs.takeBack.handle([{ batches: ['press'] }], context)).toEqual({ underWay: 1 })
	await vi.waitFor(async () => expect(await listFilms()).toEqual([]))
	expect(await jobStore.get('film')).toBeUndefined()
})
