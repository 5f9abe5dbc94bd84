/*
 * Fills the job store and calls the handlers of `shotJobs` directly, to check which jobs the page
 * gets for the shots of a storyboard. The jobs carry the open project's id while the calls name
 * 'any', so the answers also depend on that name leading to the open project. The last test writes
 * `storyboardVariants` too, because the files that a shot already has decide which of its older
 * films are listed.
 */
import { expect, test } from 'vitest'
import type { JobRecord } from '#shared'
import { jobStore } from '../jobs/jobStore'
import { shotJobs } from './shotJobs'
import { findStoryboard } from './store'
import { findUntakenJobs } from './untakenJobs'

const context = { senderId: 1 }
/** The project that is open. */
const projectId = 'default-project'

test('the pictures of shots are listed with their place, the newest first', async () => {
	const made = { type: 'image_gen', status: 'completed', progress: 100, attempts: 0 } as const
	// The position becomes `createdAt`, so s2 (1) comes before s1 (0). For s1 the first of
	// `assetUrls`, 'a', wins over `assetUrl`. The job for s3 has no file and the last one names no
	// shot, so both are left out.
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
	// These are created at 200 to 700, so they are newer than both films of s1. A limit that
	// counted them before dropping jobs without a shot could leave no room for s1.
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

test('each of hundreds of shots has its last films, whatever is under way and whatever it has not taken yet', async () => {
	const film = (id: string, shotId: string, status: JobRecord['status'], createdAt: number) => ({
		...{ id, status, createdAt, type: 'video_gen', progress: 0, attempts: 0 },
		...{ input: { projectId, shotId }, result: { assetUrl: id } },
	})
	const last = [1, 2, 3, 4, 5].map((n) => film(`last ${n}`, 'often', 'completed', 1000 + n))
	const old = [film('untaken', 'often', 'completed', 903), film('running', 'often', 'queued', 902)]
	// Expected to be missing: it is older than the five last films, and the shot has its file.
	// 'untaken' (903) and 'running' (902) are older than those five too, but stay listed, one for
	// its new file and one because it is unfinished.
	const taken = film('taken', 'often', 'completed', 901)
	const ordered = Array.from({ length: 600 }, (_, n) => film(`film ${n}`, `shot ${n}`, 'active', 2000 + n))
	await jobStore.importJobs([...last, ...old, taken, ...ordered])
	// `film` uses the id as the URL, so these ids serve as files.
	const files = [...last, taken].map(({ id }) => id)
	await (await findStoryboard()).update(() => ({ storyboardVariants: { 'often:-1': files } }))

	const films = await shotJobs.listShotFilms.handle([{ projectId: 'any' }], context)
	const ids = (isMeant: (shotId: string) => boolean) =>
		films.flatMap(({ jobId, shotId }) => (isMeant(shotId) ? [jobId] : []))
	expect(ids((shotId) => shotId.startsWith('shot '))).toHaveLength(600)
	expect(ids((shotId) => shotId === 'often')).toEqual([...last.toReversed(), ...old].map(({ id }) => id))
	expect(await findUntakenJobs()).toContain('untaken')
})
