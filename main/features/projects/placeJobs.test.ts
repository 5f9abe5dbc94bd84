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

test('pictures go with their slots, and nobody pays for places that are gone or have their cover', async () => {
	const { activeProjectId: projectId } = await createProject('Film')
	const storyboard = await findStoryboard(projectId)
	const scene = { index: 0, heading: 'SEA', shots: [1, 2].map((number) => ({ ...blankShot(), number })) }
	const script = { id: 's', createdAt: 1, updatedAt: 1, rawText: '', result: { title: '', scenes: [scene] } }
	await storyboard.scripts.putFirst(script as unknown as ScriptRecord)
	const [kept, deleted] = ['EP01-S01-001', 'EP01-S01-002']
	const projectAssets = { 'prop:lamp': { cover: null }, 'prop:bell': { cover: 'own.png' } }
	await storyboard.update(() => ({ shots: { S01: [{ ...blankShot(), number: 1 }] }, projectAssets }))

	const order = (id: string, input: object): JobRecord => ({
		...{ id, type: 'image_gen', status: 'queued', progress: 0, attempts: 0, createdAt: 1, origin: 'storyboard' },
		input: { projectId, ...input },
	})
	await jobStore.create(order('first', { shotId: kept, imgIdx: 0 }))
	await jobStore.create(order('second', { shotId: kept, imgIdx: 1 }))
	await placeJobs.setSlots.handle([[{ jobId: 'first' }, { jobId: 'second', imgIdx: 0 }]], context)
	const inputs = await Promise.all(['first', 'second'].map(async (id) => (await jobStore.get(id))!.input))
	const why = (input: object) => storyboardDesk().whyUnwanted({ projectId, ...input })
	const shots = [...inputs, { shotId: deleted, imgIdx: 0 }]
	expect(await Promise.all(shots.map(why))).toEqual(['placeGone', undefined, 'placeGone'])
	const things = [{ entityId: 'prop:lamp' }, { entityId: 'prop:bell' }, { entityId: 'prop:bell', slot: 'main' }]
	expect(await Promise.all(things.map(why))).toEqual([undefined, 'coverChosen', undefined])
	await deleteProject(projectId)
	expect(await why({ entityId: 'prop:lamp' })).toBe('placeGone')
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
