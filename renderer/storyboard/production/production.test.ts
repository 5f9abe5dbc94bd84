// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, renderHook, screen } from '@testing-library/react'
import { createElement, type PropsWithChildren } from 'react'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { blankShot, type CanvasEdge, type CanvasNode, type JobRecord, pendingAssetUrl, type ShotRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { setBoard } from '../../canvas/store'
import { stepBack } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { mainQueryClient } from '../../core/answers'
import type { ipcClient } from '../../core/ipcClient'
import { LocaleProvider } from '../../core/locale'
import { registerNodes } from '../../nodes'
import { entityNow } from '../entities/storedEntities'
import { ShotVideoGenerator } from '../generation/ShotVideoGenerator'
import { orderPictures, type PlacedPicture, readPlaced } from '../placedPictures'
import { materialNow } from '../storyMaterial'
import { type BatchSettings, dismissBatchError, filmShots, useBatch } from './batch'
import { briefOf } from './briefs'
import type { DecoratedShot } from './decorateShots'
import { orderFilm } from './films'
import { filmChanges, isFilmed, pictureChanges, type ShotFilm } from './finishedMedia'
import { landPictures, placedChanges } from './landPictures'
import { orderedFor } from './orderedFor'
import { adoptFrame, changeMedia, pickFrame, pickWired, readMedia, removeVariantAt } from './shotMedia'
import { removeImageSlotFor, reorderImageSlotFor, toggleRefSel, useShotSlots } from './shotSlots'
import { useShotProduction } from './useShotProduction'

// Node types are registered once for all tests below, before one of them puts `style` or `image`
// nodes on the board.
registerNodes()

type Films = Partial<ShotFilm>[]
type JobRequest = Parameters<typeof ipcClient.jobs.enqueue.invoke>[0]
/**
 * `pictureChanges` takes a readonly list, so the type of its elements is picked out and made into
 * a list that tests can push to.
 */
type Pictures = Parameters<typeof pictureChanges>[0][number][]

/** Replaces the main process, and returns its state and the orders that it gets. */
function startMain(frames: Record<string, string> = {}) {
	// The handlers put new objects in here instead of changing the old ones, so frames that a test
	// has read earlier keep their content and can be compared later.
	const kept = { frames, variants: {} as Record<string, string[]>, briefs: {} as Record<string, string[]> }
	const pictures: Pictures = []
	const placed: PlacedPicture[] = []
	const films: Films = []
	const drawn: JobRequest[] = []
	const filmed: string[] = []
	// Job ids differ from run to run, so a film that waits for a picture is noted by the picture's
	// shot: "(s1)" means that the film begins with the picture still being made for `s1`. Other
	// addresses stay as they are.
	const nameOf = (url = '') => {
		const picture = placed.find(({ jobId }) => url === pendingAssetUrl(jobId))
		return picture ? `(${picture.shotId})` : url
	}
	const pages = answerPages({
		project: {
			getStoryboardFrames: () => kept.frames,
			getStoryboardVariants: () => kept.variants,
			getStoryboardBriefs: () => kept.briefs,
			getRatio: () => '9:16',
			getAssets: () => ({}),
			setStoryboardFrames({ entries, variants, briefs }) {
				// Stored media are merged by key. An entry replaces the whole list of its key, and
				// keys that aren't named stay. So a change has to bring the complete list for each
				// key it touches, and can empty a slot or list but not drop its key.
				kept.briefs = { ...kept.briefs, ...briefs }
				kept.frames = { ...kept.frames, ...Object.fromEntries(entries.map(({ key, value }) => [key, value])) }
				kept.variants = { ...kept.variants, ...variants }
				return kept.frames
			},
		},
		routes: { resolve: () => ({ providerId: 'p', modelId: 'm' }) },
		jobs: {
			listShotFilms: () => films as ShotFilm[],
			listShotImages: () => pictures,
			listPlacedPictures: () => placed,
			enqueue: (job) => ({ jobId: order(job) }),
			enqueueAll: (jobs) => jobs.map(order),
			markTaken(ids) {
				// This changes the same objects that `listPlacedPictures` hands out, so the next
				// reading tells `landPictures` to pass them over.
				for (const picture of placed) if (ids.includes(picture.jobId)) picture.isTaken = true
				return { success: true }
			},
		},
	})
	// As a function declaration this can be used by the handlers above it. An order without an id
	// is numbered by the films so far, so the first film of a test gets "1". Tests that empty
	// `filmed` start the count again.
	function order(job: JobRequest): string {
		const { jobId = `${filmed.length + 1}`, shotId = '', imgIdx, briefs = [], batch, shotMark, redrawn } = job
		if (job.type === 'image_gen') {
			drawn.push(job)
			const asked = {
				jobId,
				shotId,
				imgIdx,
				briefs,
				batch,
				shotMark,
				redrawn,
				status: 'queued',
				assetUrls: [],
				isTaken: false,
				createdAt: 1,
			} as const
			// New orders go to the front, because `openFilms` and `landPictures` expect the newest
			// first. The list of files is given anew, since `as const` has made the one above
			// readonly.
			placed.unshift({ ...asked, assetUrls: [] })
		} else {
			filmed.push(`${shotId} ${job.mode} ${nameOf(job.imageAssetUrl)}`.trim())
			// The film keeps the address it was ordered with. For a picture still being made that
			// is its pending address, and `draw` doesn't replace it.
			films.unshift({ shotId, jobId, status: 'queued', frame: job.imageAssetUrl })
		}
		return jobId
	}
	/** Finishes all ordered pictures. `nameOf` names their files. */
	const draw = (nameOf = ({ shotId }: JobRequest) => `${shotId}.png`) => {
		// Only queued pictures are finished. One that a test has set to `active` stays unfinished.
		// Nothing is put into a slot here either, as that takes a call of `landPictures`.
		for (const picture of placed.filter(({ status }) => status === 'queued')) {
			const job = drawn.find(({ jobId }) => jobId === picture.jobId)!
			Object.assign(picture, { status: 'completed', assetUrls: [nameOf(job)] })
		}
	}
	return { ...pages, kept, films, filmed, pictures, placed, drawn, draw }
}

// Queries are cached for the whole module, so without this a test would read answers that the fake
// main process of an earlier test gave.
beforeEach(() => mainQueryClient.clear())
// Picks and extra slots also outlive a test. Nearly all tests use a shot `a`, so a leftover pick
// would turn up among the reference pictures of a later one.
afterEach(() => useShotSlots.setState({ extraSlots: {}, refSelByShot: {}, currentRefCap: null }))

/**
 * The description contains the id, so two shots have different briefs and prompts. A shot counts
 * as changed as soon as a test replaces `desc`.
 */
const shot = (id: string) =>
	({ id, desc: `What ${id} shows`, chars: [] as string[], heading: '', parsed: blankShot() }) as ShotRecord
/**
 * Each node gets an edge that leads into `board`, the storyboard's own node. Style and reference
 * pictures are found by these edges, so a node without one wouldn't count.
 */
const wiredIntoStoryboard = (...nodes: Partial<CanvasNode>[]) => ({
	nodes: [{ id: 'board', type: 'script' }, ...nodes] as CanvasNode[],
	edges: nodes.map(({ id }) => ({ sourceId: id, targetId: 'board' }) as CanvasEdge),
})
const settings = { ratio: '9:16', resolution: '720P', audio: true } as const

test('finished films join their shot once, and the newest takes the place; removed pictures stay away', () => {
	const film = (shotId: string, assetUrl?: string) => ({ shotId, assetUrl }) as ShotFilm
	const shots = new Map(['a', 'b'].map((id) => [id, shot(id)]))
	// Slot -1 holds the film. `a:0` is an empty string and not missing: the user has cleared that
	// slot, and `pictureChanges` tells this apart from a slot that was never set.
	const media = { briefs: {}, frames: { 'a:-1': 'old', 'b:-1': 'new', 'a:0': '' }, variants: { 'b:-1': ['new'] } }
	// The newest come first. The first film of `a` has no file yet and is skipped, and `c` is no
	// shot of this storyboard.
	const films = [film('a'), film('a', 'newest'), film('a', 'old'), film('b', 'new'), film('b', 'late'), film('c', 'x')]
	// For `a` the only film not known yet is `newest`, which also heads the list, so it is shown.
	// For `b` the unknown one is `late`, but `new` was ordered after it and is shown already, so
	// `late` becomes a mere candidate.
	const changes = filmChanges(films, shots, media)
	expect(changes).toEqual({
		frames: { 'a:-1': 'newest' },
		variants: { 'a:-1': ['old', 'newest'], 'b:-1': ['new', 'late'] },
		briefs: {},
	})
	// The same list of films is read again and again. Once the changes are stored, a second pass
	// must find nothing to do, or each reading would write once more.
	const taken = { ...media, frames: { ...media.frames, ...changes.frames }, variants: changes.variants! }
	expect(filmChanges(films, shots, taken)).toEqual({ frames: {}, variants: {}, briefs: {} })
	// The user has added another film while the shot's first one was being made.
	const first = { ...film('a', 'first'), isFirstFilm: true }
	expect(filmChanges([first], shots, media)).toMatchObject({ frames: {}, variants: { 'a:-1': ['old', 'first'] } })

	const picture = (shotId: string, imgIdx: number | null, assetUrl: string) => ({
		...{ shotId, imgIdx, assetUrl },
		createdAt: 0,
	})
	// `removed` is meant for the cleared slot and stays out. `2` and `1` compete for a slot that
	// was never set, and the newer `2` gets it because it comes first. The last picture names no
	// slot, so it fills none.
	const pictures = [picture('a', 0, 'removed'), picture('a', 1, '2'), picture('a', 1, '1'), picture('b', null, 'x')]
	expect(pictureChanges(pictures, shots, media, '9:16').frames).toEqual({ 'a:1': '2' })
})

test('candidates, picks and pictures still being made move with their slot, and go with it', async () => {
	const main = startMain({ 'a:0': 'A', 'a:1': 'B', 'a:2': 'C' })
	await readMedia()
	// The slot now shows `B2` and keeps `B` as a candidate. Both have to travel together in the
	// moves below.
	await adoptFrame('a:1', 'B2')
	toggleRefSel('a', 2, 3)
	toggleRefSel('a', 1, 3)
	main.answer({
		jobs: {
			// Moving or removing slots also has to move the orders that are still open. A removed
			// slot leaves its order with an `imgIdx` of `undefined`.
			setSlots(places) {
				for (const { jobId, imgIdx } of places) main.placed.find((one) => one.jobId === jobId)!.imgIdx = imgIdx
				return { success: true }
			},
		},
	})
	await orderPictures({ shotId: 'a', imgIdx: 2 }, { prompt: 'x', ratio: '9:16' })
	await orderPictures({ shotId: 'a', imgIdx: 0 }, { prompt: 'x', ratio: '9:16' })

	// The pictures A, B2, C become C, A, B2, and the picks 2 and 1 become 0 and 2. Removing slot 1
	// then takes A away and leaves C, B2, so the picks end as 0 and 1. The order for slot 2 now
	// belongs to slot 0, and the one for slot 0 has lost its place.
	reorderImageSlotFor('a', 2, 0)
	removeImageSlotFor('a', 1)
	expect(useShotSlots.getState().refSelByShot.a).toEqual([0, 1])
	await vi.waitFor(() => expect(main.placed.map(({ imgIdx }) => imgIdx)).toEqual([undefined, 0]))
	// `draw` passes the job as it was ordered, so the names keep the old slots: `late 2` was
	// ordered for slot 2 but lands in slot 0.
	main.draw(({ imgIdx }) => `late ${imgIdx}`)
	const land = async () => landPictures(await readPlaced('default'), new Map([['a', shot('a')]]), 'default')
	// Only `late 2` lands. `late 0` has no slot, so `landPictures` leaves it unmarked and can
	// still place it later.
	await land()
	expect(main.kept.frames).toEqual({ 'a:0': 'late 2', 'a:1': 'B2', 'a:2': '' })
	expect(main.kept.variants).toEqual({ 'a:0': ['C', 'late 2'], 'a:1': ['B', 'B2'], 'a:2': [] })

	// With both candidates gone the slot is empty. Landing again must not bring `late 2` back,
	// though its job is still in the list.
	removeVariantAt('a:0', 'late 2')
	removeVariantAt('a:0', 'C')
	await land()
	expect(main.kept.frames['a:0']).toBe('')
	// Undo takes back the three changes, also for the slot whose picture has arrived meanwhile.
	expect([stepBack(), stepBack(), stepBack()]).toEqual([true, true, true])
	// The three steps are the two deleted candidates and the removed slot. The reordering before
	// them still stands, so the picks are 0 and 2 and not the original 1 and 2.
	expect(useShotSlots.getState().refSelByShot.a).toEqual([0, 2])
	// Slot 1 exists again and its order has its place back, so the picture that was held back now
	// lands there and replaces A.
	await land()
	expect(main.kept.frames).toEqual({ 'a:0': 'late 2', 'a:1': 'late 0', 'a:2': 'B2' })
	expect(main.placed.every(({ isTaken }) => isTaken)).toBe(true)
})

test('a cover lands as soon as its storyboard is on screen again, also while no scene has shots', async () => {
	const main = startMain()
	main.answer({ project: { getAssets: () => ({ Ann: { name: 'Ann' } }), setAsset: () => ({}) } })
	const wrapper = ({ children }: PropsWithChildren) =>
		createElement(QueryClientProvider, { client: mainQueryClient }, createElement(LocaleProvider, undefined, children))
	const storyboard = { hasProject: true, source: [], outline: [], ratio: '9:16' }
	const { rerender } = renderHook(useShotProduction, { wrapper, initialProps: storyboard })
	// The first reading has to be over before the storyboard leaves the screen. Otherwise the
	// cover below could be found by that reading instead of a new one.
	await vi.waitFor(() => expect(mainQueryClient.isFetching()).toBe(0))
	rerender({ ...storyboard, hasProject: false })
	// The picture names an entity and no shot, so `landPictures` looks for its place among the
	// entities and needs no shots. The module remembers the ids of landed jobs across tests, so
	// another test that lands a job "1" in this file would find it passed over.
	const cover = { jobId: '1', entityId: 'Ann', status: 'completed', isTaken: false } as const
	main.placed.push({ ...cover, assetUrls: ['ann.png'], briefs: [], createdAt: 1 })
	// Forgets the questions asked so far, so that the next check proves a new reading. That check
	// doesn't wait, because the reading has to start with the render itself.
	main.asked.length = 0
	rerender(storyboard)
	expect(main.asked).toContain('jobs.listPlacedPictures')
	await vi.waitFor(() => expect(main.placed[0]!.isTaken).toBe(true))
	expect(entityNow('Ann')?.cover).toBe('ann.png')
})

test('all pictures of an order become candidates; its first one takes the place, unless a later order has it', () => {
	const picture = (jobId: string, ...assetUrls: string[]) =>
		({ jobId, shotId: 'a', imgIdx: 0, status: 'completed', briefs: ['Rain', 'Snow'], assetUrls }) as PlacedPicture
	const [late, newest] = [picture('1', 'late', 'later'), picture('2', 'new', 'newer')]
	const media = { frames: { 'a:0': 'old' }, variants: {}, briefs: { Rain: ['old'] } }
	// The oldest is handled first. `late` finds `old` in the slot and isn't the newest order, so
	// it only becomes a candidate, and then `new` takes the slot. Under each brief the pictures of
	// later orders go to the front, while candidates are added at the end.
	expect(placedChanges([late, newest], (one) => one === newest, media)).toEqual({
		frames: { 'a:0': 'new' },
		variants: { 'a:0': ['old', 'late', 'later', 'new', 'newer'] },
		briefs: { Rain: ['new', 'newer', 'late', 'later', 'old'], Snow: ['new', 'newer', 'late', 'later'] },
	})
	// An empty slot takes a picture even if `isNewest` denies it.
	expect(placedChanges([late], () => false, { ...media, frames: { 'a:0': '' } }).frames).toEqual({ 'a:0': 'late' })

	// The slot was empty when the batch was ordered. So the user has put this picture there, and it stays.
	const drawn = { ...newest, batch: 'press' }
	const own = { ...media, frames: { 'a:0': 'own' } }
	expect(placedChanges([drawn], () => true, own)).toMatchObject({
		frames: {},
		variants: { 'a:0': ['own', 'new', 'newer'] },
	})
	// The order says that it redraws `own`, and `own` is still shown. So nobody has chosen another
	// picture since, and the new one may replace it.
	expect(placedChanges([{ ...drawn, redrawn: 'own' }], () => true, own).frames).toEqual({ 'a:0': 'new' })
})

test.each([
	['upright', { frame: ['film'], '9:16\nRain': ['frame'] }, false],
	['wide', { frame: ['film'], '9:16\nRain': ['other'], '16:9\nRain': ['frame'] }, true],
	["of somebody's own", { frame: ['film'] }, true],
])('a shot whose film begins with a picture that is %s: has it one for a wide film?', (_what, briefs, expected) => {
	// `briefs` leads in two steps from the film to its ratio: the film is listed under `frame`,
	// and `frame` under a brief whose first line is the ratio. In the second case the 9:16 brief
	// lists only `other`, so it says nothing about this film. In the third no brief lists `frame`,
	// so the film counts for every ratio.
	expect(isFilmed('a', { frames: { 'a:-1': 'film' }, briefs }, '16:9')).toBe(expected)
})

test('pictures that people delete come back by undo; what has come since stays', async () => {
	startMain({ 'a:0': 'A', 'a:1': 'B', 'b:0': 'D' })
	await changeMedia(() => ({ variants: { 'a:0': ['A', 'C'], 'b:0': ['D'] } }))
	const before = await readMedia()
	removeVariantAt('a:0', 'A')
	removeImageSlotFor('a', 0)
	removeVariantAt('b:0', 'D')
	// This arrives after the deletions and adds no step of its own. If it did, the three steps
	// back would undo it and leave the first deletion standing.
	await adoptFrame('b:0', 'late')
	expect([stepBack(), stepBack(), stepBack()]).toEqual([true, true, true])
	const { frames, variants } = await readMedia()
	expect(frames).toEqual({ ...before.frames, 'b:0': 'late' })
	// `a:1` had no list of candidates before. Undo leaves an empty one, which means the same.
	expect(variants).toEqual({ 'a:0': ['A', 'C'], 'a:1': [], 'b:0': ['D', 'late'] })
})

test('a batch orders the first frames that are missing and all films at once, and films no shot twice', async () => {
	const main = startMain({ 'own:0': 'chosen' })
	const shots = ['own', 's1', 's2'].map(shot)
	expect(await filmShots(shots, true, settings)).toBe(true)
	// The picture of `own` is listed under no brief, as an upload would be, so it fits whatever
	// the shot says, and none is drawn for it.
	expect(main.drawn.map(({ shotId }) => shotId)).toEqual(['s1', 's2'])
	expect(main.filmed).toEqual(['own i2v chosen', 's1 i2v (s1)', 's2 i2v (s2)'])
	expect(new Set(main.drawn.map(({ batch }) => batch)).size).toBe(1)
	// All three films are still queued, so `sendOrders` leaves their shots out. The answer `false`
	// says that nothing was ordered.
	expect(await filmShots(shots, false, settings)).toBe(false)
	// The film has just been finished, and the page doesn't know it yet.
	Object.assign(main.films[0]!, { status: 'completed', assetUrl: 'film.mp4' })
	expect(await filmShots(shots, true, settings)).toBe(false)
	expect([main.drawn.length, main.filmed.length]).toEqual([2, 3])
})

test('the cast and the place go along with first frames, after what people have picked; who says nothing is not ordered', async () => {
	const main = startMain({ 'a:1': 'picked' })
	const models = [{ modelId: 'doubao-seedream-5-5-261028', caps: ['Image'] }]
	const person = (name: string, cover: string, presentInLatestParse = true) => ({
		...{ category: 'character', name, cover, presentInLatestParse },
	})
	main.answer({
		routes: { resolve: () => ({ providerId: 'p', modelId: models[0]!.modelId }) },
		providers: { list: () => [{ id: 'p', type: 'doubao', models }] as never, tasks: () => ({}) },
		project: {
			// Three entries must not be used: the older Mara is no longer in the latest parse, Eve
			// is a prop and not a character, and the bar at night is another place than the one in
			// the heading.
			getAssets: () => ({
				...{ 'character:Mara (old)': person('Mara', 'old.png', false), 'character:Jon': person('JON', 'jon.png') },
				...{
					'character:MARA': person('MARA', 'mara.png'),
					'prop:Eve': { ...person('Eve', 'no.png'), category: 'prop' },
					'scene:INT. BAR - DAY': { ...person('INT. BAR - DAY', 'day.png'), category: 'scene' },
					'scene:INT. BAR - NIGHT': { ...person('INT. BAR - NIGHT', 'night.png'), category: 'scene' },
				},
			}),
		},
	})
	const withCast = (id: string, ...chars: string[]) => ({ ...shot(id), chars })
	toggleRefSel('a', 1, 3)
	const wordless = { ...withCast('mute', 'Mara'), desc: ' ' }
	// "Mara (V.O.)" and "MARA" are the same person, so her picture goes along once. Names and
	// headings match whatever their case: "Jon" finds "JON", and "Int. Bar - Day" finds the scene
	// in capitals. The "@" of a mention doesn't reach the prompt.
	const called = {
		...withCast('a', 'Mara (V.O.)', 'Eve', 'Jon', 'MARA'),
		desc: '@Mara waits',
		heading: 'Int. Bar - Day',
	}
	expect(await filmShots([called, withCast('b'), wordless], true, settings)).toBe(true)
	// Only the part before the first comma is compared, because the shot's other details follow
	// the description. `b` has neither cast nor picks, so its order has no list of references at
	// all, not an empty one.
	expect(main.drawn.map(({ shotId, refAssetUrls, prompt }) => [shotId, refAssetUrls, prompt.split(',')[0]])).toEqual([
		['a', ['picked', 'mara.png', 'jon.png', 'day.png'], 'Mara waits'],
		['b', undefined, 'What b shows'],
	])
	expect(main.filmed).toHaveLength(2)
})

test('a style and pictures that are wired into the storyboard go along with frames, its words with films too', async () => {
	const main = startMain()
	const models = [{ modelId: 'doubao-seedream-5-5-261028', caps: ['Image'] }]
	main.answer({
		routes: { resolve: () => ({ providerId: 'p', modelId: models[0]!.modelId }) },
		providers: { list: () => [{ id: 'p', type: 'doubao', models }] as never, tasks: () => ({}) },
	})
	const ordered: unknown[] = []
	main.answer({
		jobs: {
			enqueueAll(jobs) {
				for (const { prompt, styleLine, refAssetUrls, wordsAlone } of jobs)
					ordered.push([prompt, styleLine, refAssetUrls, wordsAlone])
				return []
			},
		},
	})
	const ink = { positivePrompt: 'ink', useCoverAsRef: true, coverAssetUrl: 'vellora-asset://ink' }
	// The board is shared by all tests, so it is emptied even if an expectation fails.
	onTestFinished(() => setBoard({ nodes: [], edges: [] }))
	const coat = { id: 'coat', type: 'image', label: 'Coat', data: { imageUrl: 'coat.png' } }
	setBoard(wiredIntoStoryboard({ id: 'style', type: 'style', data: ink }, coat))
	// The board is emptied while the batch is under way. The orders still carry the style and the
	// pictures, so the batch has to take its material at the start and not after an `await`.
	const filming = filmShots([shot('a')], true, settings)
	setBoard({ nodes: [], edges: [] })
	expect(await filming).toBe(true)
	const film = 'What a shows, MS, Static\nStyle: ink.'
	// A picture gets the style as a field of its own, with the wired picture before the style's
	// cover among its references. A film gets the style as the last line of its prompt and no
	// reference pictures.
	expect(ordered).toEqual([
		['What a shows, MS', 'Style: ink.', ['coat.png', 'vellora-asset://ink'], undefined],
		[film, undefined, undefined, film],
	])
})

test('a first frame is made anew for other words, another style or another shape, unless a candidate fits', async () => {
	const main = startMain({ 'old:0': 'former.png', 'own:0': 'upload.png' })
	// A picture from an earlier release. 2:3 was the most upright aspect ratio of its model.
	main.pictures.push({ shotId: 'old', imgIdx: 0, assetUrl: 'former.png', createdAt: 1, ratio: '2:3' })
	const shots = ['new', 'old', 'own'].map(shot)
	const film = async (settings: Partial<BatchSettings> = {}, wanted = shots) => {
		// Without its earlier films each round orders all shots anew, so the result shows which
		// picture every shot begins with. The pictures and candidates of earlier rounds are kept.
		main.films.length = main.filmed.length = 0
		await filmShots(wanted, false, { ratio: '9:16', audio: true, ...settings })
		main.draw(({ shotId, ratio, briefs }) => `${shotId} ${ratio} ${briefs![0]!.includes('ink') ? 'ink' : ''}`.trim())
		return main.filmed
	}
	// 2:3 and 9:16 are both upright, so `formerBrief` files the old picture under 9:16 and it
	// fits. `new` has no picture yet, so its film waits for one.
	expect(await film()).toEqual(['new i2v (new)', 'old i2v former.png', 'own i2v upload.png'])
	const upright = ['new i2v new 9:16', 'old i2v former.png', 'own i2v upload.png']
	expect(await film()).toEqual(upright)
	// The old picture doesn't fit a wide film, and neither does the upright one of `new`. The
	// upload is listed under no brief, so it is kept for every ratio, style and text in this test.
	expect(await film({ ratio: '16:9' })).toEqual(['new i2v (new)', 'old i2v (old)', 'own i2v upload.png'])
	// The next vendor doesn't have exactly this aspect ratio.
	expect(await film({ ratio: '2:3', filmRatio: '9:16' })).toEqual(upright)
	// The slot showed the wide picture in between. The upright one was still a candidate with a
	// matching brief, so it is shown again and nothing is drawn.
	expect(main.kept.frames['new:0']).toBe('new 9:16')

	onTestFinished(() => setBoard({ nodes: [], edges: [] }))
	setBoard(wiredIntoStoryboard({ id: 'style', type: 'style', data: { positivePrompt: 'ink' } }))
	// The style is part of the brief, so wiring one in outdates the pictures made without it. Once
	// it is gone, their briefs match again.
	expect(await film()).toEqual(['new i2v (new)', 'old i2v (old)', 'own i2v upload.png'])
	setBoard({ nodes: [], edges: [] })
	expect(await film()).toEqual(upright)

	const reworded = shots.map((shot) => ({ ...shot, desc: 'Snow' }))
	// By picking the picture for the new words the user declares that it fits them. The brief is
	// stored with it, so the batch keeps `former.png` and draws a new picture only for `new`.
	pickFrame('old:0', 'former.png', briefOf(reworded[1]!, { filmRatio: '9:16', material: materialNow() }))
	expect(await film({}, reworded)).toEqual(['new i2v (new)', 'old i2v former.png', 'own i2v upload.png'])
})

test('a film that was made of the frame that fits now takes its place again, and nothing is ordered', async () => {
	const main = startMain()
	// `filmed` isn't emptied here, so the result is the running total of films ordered.
	const film = async (ratio: string) => {
		await filmShots([shot('a')], false, { ratio, audio: true })
		main.draw(({ ratio }) => `${ratio}.png`)
		// The film is made from the picture that was ordered with it.
		for (const film of main.films.filter(({ status }) => status === 'queued'))
			Object.assign(film, { status: 'completed', frame: `${ratio}.png`, assetUrl: `${film.jobId}.mp4` })
		return main.filmed.length
	}
	// The rounds run one after another. The third needs the upright picture, while the shown film
	// `2.mp4` begins with the wide one. `fittingFilm` then finds `1.mp4` among the candidates, so
	// the total stays at 2.
	expect([await film('9:16'), await film('16:9'), await film('9:16')]).toEqual([1, 2, 2])
	expect(main.kept.frames).toMatchObject({ 'a:0': '9:16.png', 'a:-1': '1.mp4' })
	// There are two films from the same frame, so the app can't know which one is wanted.
	expect(await film('9:16')).toBe(3)
})

test('a batch of pictures alone makes those that are missing or outdated, and no films', async () => {
	const main = startMain({ 'own:0': 'upload.png' })
	const make = async (...shots: ShotRecord[]) => {
		const isSent = await filmShots(shots, true, { ...settings, picturesOnly: true })
		main.draw(({ prompt }) => prompt.split(',')[0]!)
		return [isSent, main.drawn.length]
	}
	const model = { providerId: 'p', modelId: 'm' }
	// Every task but drawing is refused, so a batch of pictures that asked for a film model would
	// fail here.
	main.answer({
		routes: { resolve: (task) => (task === 'text-to-image' ? model : Promise.reject(new Error('No films'))) },
	})
	// The second number is the total drawn so far: two for `a` and `b`, then one more for the
	// rain, then none. The batch counts as done even when a former picture is merely shown again.
	expect(await make(shot('own'), shot('a'), shot('b'))).toEqual([true, 2])
	expect(await make({ ...shot('a'), desc: 'Rain' }, shot('b'))).toEqual([true, 3])
	// The shot has its earlier description again, and the picture for it still exists.
	expect(await make(shot('a'))).toEqual([true, 3])
	expect(main.kept.frames).toEqual({ 'own:0': 'upload.png', 'a:0': 'What a shows', 'b:0': 'What b shows' })
	expect(main.filmed).toEqual([])
})

test('a film that is ordered while its first frame is drawn begins with that, or with what people have brought since', async () => {
	const main = startMain({ 'anew:0': 'former.png' })
	const shots = ['anew', 'first'].map(shot)
	// `former.png` would fit, as it is listed under no brief. Naming the shot in `redrawnShots`
	// orders a new picture all the same. Nothing is drawn yet when the films are ordered below.
	await filmShots(shots, true, { ...settings, picturesOnly: true, redrawnShots: ['anew'] })
	await adoptFrame('first:0', 'own.png')
	expect(await filmShots(shots, true, settings)).toBe(true)
	// `anew` waits for the picture being made instead of taking `former.png`, while `first` takes
	// the one that arrived in its slot in the meantime.
	expect(main.filmed).toEqual(['anew i2v (anew)', 'first i2v own.png'])
})

test('where nobody makes films or their first frames, nothing is ordered, and the reason stays', async () => {
	const main = startMain({ 'own:0': 'chosen' })
	for (const task of ['text-to-image', 'image-to-video']) {
		main.answer({
			routes: {
				resolve: (asked) =>
					asked === task ? Promise.reject(new Error(`No ${task}`)) : { providerId: '', modelId: '' },
			},
		})
		expect(await filmShots(['own', 's1'].map(shot), true, settings)).toBe(false)
		expect(useBatch.getState()).toEqual({ isPending: false, error: `No ${task}` })
	}
	// In the second round a model for pictures was found and only the one for films was missing.
	// Still no picture was ordered, so both are looked up before the first order goes out.
	expect([main.drawn, main.filmed]).toEqual([[], []])
	dismissBatchError()
	expect(useBatch.getState().error).toBeUndefined()
})

test('a batch films from a picture of the same that people have ordered before, and draws none', async () => {
	const main = startMain()
	const brief = briefOf(shot('a'), { filmRatio: '9:16', material: materialNow() })
	const request = { prompt: 'x', ratio: '9:16' }
	await orderPictures({ shotId: 'a', imgIdx: 0 }, { ...request, briefs: [brief] }, 2)
	// The brief of this order doesn't match what `b` shows, so the batch can't count on its
	// picture.
	await orderPictures({ shotId: 'b', imgIdx: 0 }, { ...request, briefs: ['Other words'] })
	// This picture is already being made.
	await orderPictures({ shotId: 'b', imgIdx: 0 }, request)
	expect(await filmShots(['a', 'b'].map(shot), true, settings)).toBe(true)
	// All three orders were placed by hand above, one of them for two pictures. The batch has
	// added none.
	expect(main.drawn.map(({ shotId, count }) => `${shotId} ${count}`)).toEqual(['a 2', 'b undefined', 'b undefined'])
	expect(main.filmed).toEqual(['a i2v (a)', 'b i2v (b)'])
})

test.each([
	['waits is drawn no more', 'queued', 2],
	['is being drawn', 'active', 1],
] as const)('the film of a shot that is longer by now: a picture that %s', async (_what, status, count) => {
	const main = startMain()
	await filmShots([shot('a')], true, { ...settings, picturesOnly: true })
	Object.assign(main.placed[0]!, { status })
	// The length isn't part of `briefOf`, so the picture would still show the right thing. What
	// decides is whether its job still waits or has begun.
	const longer = { ...shot('a'), parsed: { ...blankShot(), durationSec: 8 } }
	await filmShots([longer], true, settings)
	expect([main.drawn.length, main.filmed]).toEqual([count, ['a i2v (a)']])
	// The newest picture order comes first. So the film waits for the second picture if the first
	// was still queued, and for the first one if that was already being drawn.
	expect(main.films[0]!.frame).toBe(pendingAssetUrl(main.placed[0]!.jobId))
})

test('a batch ends in the project where it was begun; shots of the same ids in another one have their own', async () => {
	const main = startMain()
	const ordered: string[] = []
	main.answer({
		jobs: {
			enqueueAll(jobs) {
				ordered.push(...jobs.map(({ projectId, shotId, type }) => `${projectId} ${shotId} ${type}`))
				return []
			},
		},
	})
	onTestFinished(() => useWorkspace.setState({ projectId: undefined }))
	useWorkspace.setState({ projectId: 'one' })
	toggleRefSel('a', 1, 3)
	const filming = filmShots([shot('a')], true, settings)
	useWorkspace.setState({ projectId: 'two' })
	// Checked right after the switch: the other project shows neither the running batch nor the
	// picks, although its shot has the same id.
	expect([useBatch.getState().isPending, useShotSlots.getState().refSelByShot]).toEqual([false, {}])
	expect(await filming).toBe(true)
	expect(ordered).toEqual(['one a image_gen', 'one a video_gen'])
})

test('a film from the computer reaches its own project, also while another one is open', async () => {
	const main = startMain()
	const landed: string[] = []
	let arrive = () => {}
	// The upload stays open until the test calls `arrive`, so the project can be changed in the
	// middle of it.
	const copied = new Promise<void>((resolve) => (arrive = resolve))
	main.answer({
		project: {
			setStoryboardFrames({ projectId, entries }) {
				landed.push(...entries.map(({ key, value }) => `${projectId} ${key} ${value}`))
				return {}
			},
		},
		providers: { list: () => [], tasks: () => ({}) },
		assets: {
			acceptedMimeTypes: () => ['video/mp4'],
			upload: () => copied.then(() => ({ assetUrl: 'own.mp4' }) as never),
		},
	})
	const files = [new File(['film'], 'own.mp4', { type: 'video/mp4' })]
	// jsdom opens no file dialog, so the click itself hands over the file and reports the change.
	// It is a `function` because it needs the clicked input as `this`.
	vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
		Object.defineProperty(this, 'files', { value: files })
		this.dispatchEvent(new Event('change'))
	})
	onTestFinished(() => useWorkspace.setState({ projectId: undefined }))
	localStorage.setItem('vellora:locale', 'en-US')
	useWorkspace.setState({ projectId: 'one' })
	const props = { shot: { ...shot('a'), frames: {} } as DecoratedShot, prompt: '', ratio: '9:16', made: [] }
	const { unmount } = render(createElement(ShotVideoGenerator, props), { wrapper: LocaleProvider })
	fireEvent.click(screen.getByText('Upload video'))
	await vi.waitFor(() => expect(main.asked).toContain('assets.upload'))
	// The drawer is closed and the project changed before the file has arrived. The film must
	// still reach the shot in project `one`, so the project has to be remembered from the start.
	unmount()
	useWorkspace.setState({ projectId: 'two' })
	arrive()
	await vi.waitFor(() => expect(landed).toEqual(['one a:-1 own.mp4']))
})

test('a former film of a shot is chosen in its drawer, and undo brings the other back', async () => {
	const main = startMain({ 'a:-1': 'upright.mp4' })
	main.answer({ providers: { list: () => [], tasks: () => ({}) } })
	await readMedia()
	localStorage.setItem('vellora:locale', 'en-US')
	const own = { ...shot('a'), frames: main.kept.frames } as DecoratedShot
	const props = { shot: own, prompt: '', ratio: '9:16', made: ['wide.mp4', 'upright.mp4'] }
	render(createElement(ShotVideoGenerator, props), { wrapper: LocaleProvider })
	// The buttons are numbered in the order of `made`. The shot shows `upright.mp4`, the second of
	// them, so that one is pressed.
	expect(screen.getByRole('button', { name: 'Candidate videos 2', pressed: true })).toBeTruthy()
	fireEvent.click(screen.getByRole('button', { name: 'Candidate videos 1', pressed: false }))
	await vi.waitFor(() => expect(main.kept.frames).toEqual({ 'a:-1': 'wide.mp4' }))
	stepBack()
	await vi.waitFor(() => expect(main.kept.frames).toEqual({ 'a:-1': 'upright.mp4' }))
})

test('a picture of a bucket is copied into its shot: its address ends', async () => {
	const main = startMain()
	main.answer({ assets: { importFromUrl: ({ url }) => ({ assetUrl: `vellora-asset://${url.at(-1)}` }) as never } })
	await readMedia()
	await pickWired('a:0', 'https://bucket.example/signed/1', '')
	await pickWired('a:1', 'vellora-asset://own', '')
	expect((await readMedia()).frames).toEqual({ 'a:0': 'vellora-asset://1', 'a:1': 'vellora-asset://own' })
})

test('a film that failed is tried again where the same is asked for', async () => {
	const main = startMain({ 'a:0': 'A' })
	const retried: string[] = []
	await filmShots([shot('a')], true, settings)
	const input = {
		prompt: 'What a shows, MS, Static',
		typedPrompt: 'What a shows, MS, Static',
		audio: true,
		imageAssetUrl: 'A',
		shotId: 'a',
		mode: 'i2v',
		ratio: '9:16',
	}
	const output = { size: '720x1280', resolution: '720P', durationSec: 5, chosenRatio: '9:16' }
	// `batch`, `projectId` and `typedPrompt` are in `UNCOMPARED`, so they may differ from the new
	// request. The size, however, has to be the one that 9:16 and 720P give.
	const rest = { ...output, imgIdx: -1, projectId: 'default', batch: 'former' }
	main.films[0]!.status = 'failed'
	main.answer({
		jobs: {
			// The job has no trace of a vendor's task, so only an equal request leads to a retry.
			// The first batch below asks for the same and retries job "1". The second differs in
			// `audio`, so it orders a second film.
			get: (id) => ({ id, input: { ...input, ...rest } }) as never,
			retry: (id) => ({ success: retried.push(id) > 0 }),
		},
	})
	await filmShots([shot('a')], true, settings)
	await filmShots([shot('a')], true, { ...settings, audio: false })
	expect(retried).toEqual(['1'])
	expect(main.filmed).toHaveLength(2)
})

test('a film that was given up while its first frame is drawn is ordered anew: there is nothing to try again', async () => {
	const main = startMain({ 'a:0': 'former.png' })
	await filmShots([shot('a')], true, { ...settings, picturesOnly: true, redrawnShots: ['a'] })
	const asked: Partial<JobRequest>[] = []
	main.answer({
		jobs: {
			listShotFilms: () => asked.map(() => ({ shotId: 'a', jobId: 'film', status: 'failed' })) as ShotFilm[],
			enqueueAll: (jobs) => jobs.map(({ type, ...input }) => `${asked.push(input)}`),
			// The failed job has exactly the input of the first order, so a comparison alone would
			// lead to a retry. What prevents it is that the first frame is still pending, and
			// `retry` rejects to prove it.
			get: () => ({ id: 'film', input: asked[0] }) as never,
			retry: () => Promise.reject(new Error('It was never ordered')),
		},
	})
	for (const _batch of [1, 2]) expect(await filmShots([shot('a')], true, settings)).toBe(true)
	expect(asked).toHaveLength(2)
})

/**
 * Orders a film for a shot whose last film has failed after the vendor had accepted it. Returns how many films were
 * bought, and how many were fetched.
 */
async function orderAfterTaken(
	job: Partial<JobRecord>,
	order: (isAgain: boolean) => Promise<unknown>,
): Promise<number[]> {
	const main = startMain({ 'a:0': 'A' })
	const ordered: JobRecord['input'][] = []
	let fetched = 0
	// A vendor's task and the time of its submission make the failed job one whose film may still
	// be fetched. Tests override single fields through `job`.
	const taken = { id: '1', status: 'failed', vendorTaskId: 'task', firstSubmitAt: 1, providerId: 'p', modelId: 'm' }
	main.answer({
		jobs: {
			// `type` is left out, because the request that `sendOrders` compares doesn't have it
			// either, and one extra field would make the two unequal.
			enqueueAll: (jobs) => jobs.map(({ type: _, ...input }) => `${ordered.push(input)}`),
			get: () => ({ ...taken, ...job, input: { ...ordered[0], ...job.input } }) as never,
			retry: () => ({ success: ++fetched > 0 }),
		},
	})
	await order(false)
	// The failure is added only after the first order, so that order can't be taken for a retry.
	main.films.push({ shotId: 'a', jobId: '1', status: 'failed' })
	await order(true)
	// The first order is the one that failed, so it isn't counted.
	return [ordered.length - 1, fetched]
}

test.each<[string, Partial<JobRecord>, Partial<BatchSettings>, number[]]>([
	['is fetched, though the next vendor would get other words and sizes', {}, { resolution: '768P' }, [0, 1]],
	['is ordered anew once the shot has changed', { input: { shotMark: 'former' } }, {}, [1, 0]],
	['is ordered anew in another shape', {}, { ratio: '16:9' }, [1, 0]],
	['was never taken, and is ordered anew', { firstSubmitAt: undefined }, { resolution: '768P' }, [1, 0]],
])('a film that broke off %s by the next batch', async (_what, job, changed, expected) => {
	// The failed job gets a prompt unlike the one ordered now, so the requests are never equal as
	// a whole. The brief and the fields in `EQUAL_ANYWHERE` have to decide.
	const former = { ...job, input: { prompt: '海浪', ...job.input } }
	const order = (isAgain: boolean) => filmShots([shot('a')], true, { ...settings, ...(isAgain && changed) })
	expect(await orderAfterTaken(former, order)).toEqual(expected)
})

test.each([
	['the model that has made it', undefined, 'm', [0, 1]],
	['another model', undefined, 'n', [1, 0]],
	['whichever model serves', 'm', undefined, [0, 1]],
])('a film that broke off and is ordered again from %s', async (_what, former, now, expected) => {
	// These orders have no brief, so `isPaidFor` compares everything but the vendor and the model.
	// A model that is named now must be the one that had the failed job: `m` fetches the film, `n`
	// orders a new one, and naming none accepts the former.
	const film = { shotId: 'a', mode: 'i2v', prompt: 'Rain', imageAssetUrl: 'A', ratio: '9:16' } as const
	const order = (isAgain: boolean) => {
		const model = isAgain ? now : former
		return orderFilm({ ...film, ...(model && { providerId: 'p', model }) })
	}
	expect(await orderAfterTaken({}, order)).toEqual(expected)
})

test('what lands before anything was read is laid over what is stored', async () => {
	const main = startMain({ 'a:0': 'A' })
	// The new value is built from `a:0`, so it can only be right if the stored frames were read
	// before the change was worked out.
	await changeMedia(({ frames }) => ({ frames: { 'a:1': `after ${frames['a:0']}` } }))
	expect(main.kept.frames).toEqual({ 'a:0': 'A', 'a:1': 'after A' })
})

test('a picture takes along what it was ordered with, and an upload nothing', async () => {
	// `ratio` holds the size that the vendor was asked for, and `chosenRatio` what the user chose.
	// The latter goes first, and as it contains a colon it also becomes the `aspectRatio`.
	const input = { prompt: 'Rain', ratio: '1536x1024', chosenRatio: '3:2', refAssetUrls: ['cast'], shotId: 'a' }
	const job = { type: 'image_gen', input, result: { assetUrls: ['made'] }, providerId: 'p', modelId: 'm' }
	startMain().answer({ jobs: { listOfShot: () => [{ type: 'video_gen', input: {} }, job] as JobRecord[] } })
	expect(await orderedFor('a', 'made')).toEqual({
		...{ prompt: 'Rain', refFileIds: ['cast'], aspectRatio: '3:2', chosenRatio: '3:2' },
		...{ providerId: 'p', model: 'm' },
	})
	expect(await orderedFor('a', 'own')).toEqual({})
})
