/*
 * Tests what becomes of an order for a picture or a film when its storyboard, its slot or the text
 * route changes before the result is there. The first two tests change the project and ask
 * `storyboardDesk` about hand-made inputs. The last two send jobs through `orderJobs` and poll
 * `jobStore` for the outcome. Steps within a test build on the state that earlier steps have left,
 * so their order matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { registerVendorAdapters, TemporaryError, unregisterVendorAdapters } from '#ai'
import {
	blankShot,
	buildShotRecords,
	Failure,
	type JobRecord,
	type ParsedScript,
	pendingAssetUrl,
	reason,
	type ScriptRecord,
	shotMark,
} from '#shared'
import { createProject, deleteProject } from '../canvas/projects'
import { orderJobs } from '../jobs/chains/orderJob'
import { jobEngine } from '../jobs/jobEngine'
import type { JobInput } from '../jobs/jobInput'
import { jobStore } from '../jobs/jobStore'
import { storyboardDesk } from '../jobs/storyboardDesk'
import { clearRoute, setRoute } from '../providers/routes'
import { upsertProvider } from '../providers/store'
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
	// The script has shots 1 and 2, but these edits of scene S01 list only shot 1. That is what
	// makes `EP01-S01-002` a deleted shot below.
	await storyboard.update(() => ({ shots: { S01: [{ ...blankShot(), number: 1 }] }, projectAssets }))

	const order = (id: string, input: object): JobRecord => ({
		...{ id, type: 'image_gen', status: 'queued', progress: 0, attempts: 0, createdAt: 1, origin: 'storyboard' },
		input: { projectId, ...input },
	})
	await jobStore.create(order('first', { shotId: kept, imgIdx: 0 }))
	await jobStore.create(order('second', { shotId: kept, imgIdx: 1 }))
	// The first job comes without `imgIdx` and so loses its slot, while the second moves from slot
	// 1 to slot 0. `whyUnwanted` takes an `imgIdx` of `null` as a place that is gone.
	await placeJobs.setSlots.handle([[{ jobId: 'first' }, { jobId: 'second', imgIdx: 0 }]], context)
	const inputs = await Promise.all(['first', 'second'].map(async (id) => (await jobStore.get(id))!.input))
	const why = (input: object) =>
		storyboardDesk().whyUnwanted({ type: 'image_gen', input: { projectId, ...input }, attempts: 0 })
	const shots = [...inputs, { shotId: deleted, imgIdx: 0 }]
	expect(await Promise.all(shots.map(why))).toEqual(['placeGone', undefined, 'placeGone'])
	// The lamp has no cover yet, so its order stands. The bell has one, but that only counts
	// against an order without a `slot`, so the third order stands too.
	const things = [{ entityId: 'prop:lamp' }, { entityId: 'prop:bell' }, { entityId: 'prop:bell', slot: 'main' }]
	expect(await Promise.all(things.map(why))).toEqual([undefined, 'coverChosen', undefined])
	await deleteProject(projectId)
	expect(await why({ entityId: 'prop:lamp' })).toBe('placeGone')
	// A film that waits for an outdated picture needs a new one.
	const film = { projectId, shotId: kept, batch: 'press', briefs: ['Rain'] }
	expect(await storyboardDesk().frameOf(film)).toBeUndefined()
})

test('an order of a batch is looked at once more: what people have put there or changed since counts', async () => {
	const { activeProjectId: projectId } = await createProject('Rain')
	const storyboard = await findStoryboard(projectId)
	const rain = { ...blankShot(), number: 1, desc: 'Rain' }
	const scene = { index: 0, heading: 'SEA', shots: [rain] }
	const result = { title: '', scenes: [scene] } as unknown as ParsedScript
	await storyboard.scripts.putFirst({ id: 's', createdAt: 1, updatedAt: 1, rawText: '', result })
	// The mark in `input` comes from the shot as the script has it, without edits. Later edits are
	// compared with this state.
	const [shot] = buildShotRecords(result, {}).shots
	const input = {
		projectId,
		shotId: shot!.id,
		imgIdx: 0,
		batch: 'press',
		briefs: ['9:16 Rain'],
		shotMark: shotMark(shot!),
		refAssetUrls: ['young.png', 'wired.png'],
		lenders: { 'young.png': 'character:Mara' },
	}
	const desk = storyboardDesk()
	const why = (more = {}) => desk.whyUnwanted({ type: 'image_gen', input: { ...input, ...more }, attempts: 0 })
	// Starts from `rain` at every call, so changes don't add up: the shot that lasts 8 seconds has
	// the description "Rain" again.
	const say = (words: object) => storyboard.update(() => ({ shots: { S01: [{ ...rain, ...words }] } }))
	// Replaces the whole record of frames, so a frame from an earlier step is gone after the next
	// call. Without briefs, the frame counts as one that people have chosen.
	const stands = (frame: string, storyboardBriefs: Record<string, string[]> = {}) =>
		storyboard.update(() => ({ storyboardFrames: { [`${shot!.id}:0`]: frame }, storyboardBriefs }))

	expect(await why()).toBeUndefined()
	for (const other of [{ desc: 'Snow' }, { durationSec: 8 }, { characters: ['Mara'] }]) {
		await say(other)
		expect(await why()).toBe('shotChanged')
	}
	// After a retry the earlier change no longer counts, but later changes do.
	const again = await desk.asOfNow(input)
	// `asOfNow` has put the mark of the current shot, the one with Mara, into the order.
	expect(await why(again)).toBeUndefined()
	await say({ desc: 'Fog' })
	expect(await why(again)).toBe('shotChanged')
	// The shot has its old description again. The empty lists come from an editor and mean nothing.
	await say({ name: 'First', promptTags: { shot: [], light: [], style: [], motion: [] } })
	expect(await why()).toBeUndefined()

	const film = { ...input, imageAssetUrl: 'drawn.png' }
	const begins = async (more = {}) => (await desk.upToDate('video_gen', { ...film, ...more })).imageAssetUrl
	// This frame was made from the brief "9:16 Snow", but the order says "9:16 Rain". It is
	// therefore outdated: it neither stops the picture nor replaces the film's `drawn.png`.
	await stands('former.png', { '9:16 Snow': ['former.png'] })
	expect([await why(), await begins()]).toEqual([undefined, 'drawn.png'])
	await stands('own.png')
	expect([await why(), await begins()]).toEqual(['frameChosen', 'own.png'])
	// The picture was drawn again, but the page hasn't shown the new one yet.
	const anew = { redrawn: 'own.png' }
	expect([await why(anew), await begins(anew)]).toEqual([undefined, 'drawn.png'])
	// Slot -1 holds the film. The update also removes `own.png` from slot 0, so a picture is
	// wanted again and only the order for a first film is refused.
	await storyboard.update(() => ({ storyboardFrames: { [`${shot!.id}:-1`]: 'own.mp4' } }))
	expect([await why(), await why({ isFirstFilm: true })]).toEqual([undefined, 'filmChosen'])
	// The shot has a film by now, so `asOfNow` turns `isFirstFilm` off, and the film no longer
	// stands in the way of the retry.
	expect(await why(await desk.asOfNow({ ...input, isFirstFilm: true }))).toBeUndefined()

	// The result of one round is the input of the next. Round one turns `young.png` into `old.png`
	// in both the references and the keys of `lenders`. Round two finds `old.png` there and turns
	// it into `older.png`. If the keys kept the old URL, the second cover would be missed.
	// `wired.png` has no lender and stays.
	let drawn: JobInput = input
	for (const cover of ['old.png', 'older.png']) {
		await storyboard.update(() => ({ projectAssets: { 'character:Mara': { cover } } }))
		drawn = await desk.upToDate('image_gen', drawn)
		expect(drawn.refAssetUrls).toEqual([cover, 'wired.png'])
	}
})

test('films that wait for their first frames are listed, and can be taken back without a trace', async () => {
	const project = { projectId: (await findStoryboard()).projectId }
	// The film's first frame is still to come from the job `frame`, so the film stays queued.
	const film = { shotId: 'EP01-S01-001', imageAssetUrl: pendingAssetUrl('frame'), batch: 'press', ...project }
	await jobStore.create({
		...{ id: 'frame', type: 'image_gen', status: 'active', progress: 0, attempts: 0, createdAt: 1 },
		input: { batch: 'press' },
	})
	await orderJobs([{ jobId: 'film', type: 'video_gen', origin: 'storyboard', input: film }])
	const listFilms = () => shotJobs.listShotFilms.handle([project], context)
	expect(await listFilms()).toMatchObject([{ jobId: 'film', status: 'queued', batch: 'press' }])
	// Both jobs belong to the batch `press`. One is reported as under way, and the queued film
	// disappears from the store.
	expect(await placeJobs.takeBack.handle([{ batches: ['press'] }], context)).toEqual({ underWay: 1 })
	await vi.waitFor(async () => expect(await listFilms()).toEqual([]))
	expect(await jobStore.get('film')).toBeUndefined()
})

test('all covers of a press are described by who wrote texts then, and at another try by who does so by now; without a text they are drawn too, and without a connection they wait', async () => {
	const writers: string[] = []
	let refusal: Error | undefined
	const adapters = {
		studio: {
			text: ({ providerId }: { providerId: string }) => ({
				async generate() {
					writers.push(providerId)
					// Changes the route in the middle of the press, at the third text. The covers
					// after it must still be described by `first`.
					if (writers.length === 3) await chooseWriter('second')
					// The writer is noted before the refusal, so failed attempts show up in
					// `writers` too.
					if (refusal) throw refusal
					return { text: 'A keeper' }
				},
			}),
			// Drawing always fails with this error. A job that ends with "No ink" has therefore
			// got past its description.
			image: () => ({ generate: () => Promise.reject(new Error('No ink')) }),
		},
	}
	registerVendorAdapters(adapters)
	const chooseWriter = (providerId: string) => setRoute({ task: 'text', providerId, modelId: 'pen' })
	// Adapters and the text route are shared state that would outlast this test.
	onTestFinished(async () => {
		unregisterVendorAdapters(adapters)
		await clearRoute('text')
	})
	const models = [{ modelId: 'brush', caps: ['Image' as const] }]
	for (const id of ['first', 'second']) await upsertProvider({ id, type: 'studio', apiKey: 'key', models })
	await chooseWriter('first')
	const { projectId } = await findStoryboard()
	const input = { system: 'Describe', prompt: 'Mara', providerId: 'first', model: 'brush', projectId, batch: 'covers' }
	const cover = (entityId: string) => {
		return { jobId: entityId, type: 'image_gen', origin: 'storyboard', input: { ...input, entityId } }
	}
	const end = async (ids: string[], error: string) => {
		const ends = () => Promise.all(ids.map(async (id) => (await jobStore.get(id))?.error))
		await vi.waitFor(async () => expect(await ends()).toEqual(ids.map(() => error)))
	}
	const ids = ['a', 'b', 'c', 'd', 'e', 'f']
	await orderJobs(ids.map(cover))
	await end(ids, 'No ink')
	expect(writers).toEqual(ids.map(() => 'first'))

	// The third text has left the route at `second`.
	await chooseWriter('first')
	refusal = new Error('No credit')
	await orderJobs([cover('g')])
	await end(['g'], 'No credit')
	await chooseWriter('second')
	refusal = undefined
	await jobEngine.retry('g')
	await end(['g'], 'No ink')
	// The refused attempt asked `first`, and the retry asked `second`, which the route names by
	// then.
	expect(writers.slice(-2)).toEqual(['first', 'second'])

	// A missing reply doesn't stop the cover: it is drawn without a description. "No credit" above
	// ended the job instead.
	refusal = new Failure(reason('noReply', { api: 'Studio' }))
	await orderJobs([cover('h')])
	await end(['h'], 'No ink')
	refusal = new TemporaryError('fetch failed', { cause: Object.assign(new Error(), { syscall: 'connect' }) })
	await orderJobs([cover('i')])
	await end(['i'], 'Network error: fetch failed')
	expect(await jobStore.get('i')).toMatchObject({ status: 'queued', input: { system: 'Describe' } })
	// The job is still queued and would otherwise outlast the test.
	await jobEngine.cancel('i')
})
