// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { createElement } from 'react'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { blankShot, type CanvasEdge, type CanvasNode, type JobRecord, type ShotRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { setBoard } from '../../canvas/store'
import { stepBack } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { mainQueryClient } from '../../core/answers'
import { LocaleProvider } from '../../core/locale'
import { registerNodes } from '../../nodes'
import { ShotVideoGenerator } from '../generation/ShotVideoGenerator'
import { makePictures, movePictureRuns } from '../pictureRuns'
import { queryCatalog } from '../queryCatalog'
import { deleteShot } from '../shotEdits'
import { materialNow } from '../storyMaterial'
import { type BatchSettings, dismissBatchError, filmShots, resumeBatch, useBatch } from './batch'
import { briefOf } from './briefs'
import type { DecoratedShot } from './decorateShots'
import { filmChanges, pictureChanges, refusedFrames, type ShotFilm } from './finishedMedia'
import { orderedFor } from './orderedFor'
import { adoptFrame, changeMedia, pickFrame, pickWired, readMedia, removeVariantAt } from './shotMedia'
import { removeImageSlotFor, reorderImageSlotFor, toggleRefSel, useShotSlots } from './shotSlots'

registerNodes()

type Films = Partial<ShotFilm>[]
type Pictures = Parameters<typeof pictureChanges>[0][number][]

/** The main process with what it keeps, and what it was asked for. */
function startMain(frames: Record<string, string> = {}) {
	const kept = { frames, variants: {} as Record<string, string[]>, briefs: {} as Record<string, string[]> }
	const pictures: Pictures = []
	const films: Films = []
	const filmed: string[] = []
	const pages = answerPages({
		project: {
			getStoryboardFrames: () => kept.frames,
			getStoryboardVariants: () => kept.variants,
			getStoryboardBriefs: () => kept.briefs,
			getRatio: () => '9:16',
			getAssets: () => ({}),
			setStoryboardFrames({ entries, variants, briefs }) {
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
			enqueue(job) {
				filmed.push(`${job.shotId} ${job.mode} ${job.imageAssetUrl ?? ''}`.trim())
				films.unshift({ shotId: job.shotId, jobId: `${filmed.length}`, status: 'queued' })
				return { jobId: `${filmed.length}` }
			},
		},
	})
	return { ...pages, kept, films, filmed, pictures }
}

beforeEach(() => mainQueryClient.clear())
afterEach(() => useShotSlots.setState({ extraSlots: {}, refSelByShot: {}, currentRefCap: null }))

const shot = (id: string) =>
	({ id, desc: `What ${id} shows`, chars: [] as string[], parsed: blankShot() }) as ShotRecord
const wiredIntoStoryboard = (...nodes: Partial<CanvasNode>[]) => ({
	nodes: [{ id: 'board', type: 'script' }, ...nodes] as CanvasNode[],
	edges: nodes.map(({ id }) => ({ sourceId: id, targetId: 'board' }) as CanvasEdge),
})
const settings = { ratio: '9:16', resolution: '720P', audio: true } as const

test('finished films join their shot once, and the newest takes the place; removed pictures stay away', () => {
	const film = (shotId: string, assetUrl?: string) => ({ shotId, assetUrl }) as ShotFilm
	const shots = new Map(['a', 'b'].map((id) => [id, shot(id)]))
	const media = { briefs: {}, frames: { 'a:-1': 'old', 'b:-1': 'new', 'a:0': '' }, variants: { 'b:-1': ['new'] } }
	const films = [film('a'), film('a', 'newest'), film('a', 'old'), film('b', 'new'), film('b', 'late'), film('c', 'x')]
	const changes = filmChanges(films, shots, media)
	expect(changes).toEqual({
		frames: { 'a:-1': 'newest' },
		variants: { 'a:-1': ['old', 'newest'], 'b:-1': ['new', 'late'] },
	})
	const taken = { ...media, frames: { ...media.frames, ...changes.frames }, variants: changes.variants! }
	expect(filmChanges(films, shots, taken)).toEqual({ frames: {}, variants: {} })

	const picture = (shotId: string, imgIdx: number | null, assetUrl: string) => ({
		...{ shotId, imgIdx, assetUrl },
		createdAt: 0,
	})
	const pictures = [picture('a', 0, 'removed'), picture('a', 1, '2'), picture('a', 1, '1'), picture('b', null, 'x')]
	expect(pictureChanges(pictures, shots, media, '9:16').frames).toEqual({ 'a:1': '2' })
})

test('candidates, picks and pictures still being made move with their slot, and go with it', async () => {
	const main = startMain({ 'a:0': 'A', 'a:1': 'B', 'a:2': 'C' })
	await readMedia()
	await adoptFrame('a:1', 'B2')
	toggleRefSel('a', 2, 3)
	toggleRefSel('a', 1, 3)
	let finish = () => {}
	const made = new Promise<void>((resolve) => (finish = resolve))
	main.answer({
		ai: {
			generateImage: async () => {
				await made
				return { assetUrl: 'late' } as never
			},
		},
	})
	const request = { prompt: 'x', ratio: '9:16' }
	const making = makePictures('a:2', {
		name: 'a',
		count: 1,
		request,
		keep: (place, url) => void adoptFrame(place, url),
	})

	reorderImageSlotFor('a', 2, 0)
	removeImageSlotFor('a', 1)
	expect(useShotSlots.getState().refSelByShot.a).toEqual([0, 1])
	finish()
	await making
	await vi.waitFor(() => expect(main.kept.frames).toEqual({ 'a:0': 'late', 'a:1': 'B2', 'a:2': '' }))
	expect(main.kept.variants).toEqual({ 'a:0': ['C', 'late'], 'a:1': ['B', 'B2'], 'a:2': [] })

	removeVariantAt('a:0', 'late')
	removeVariantAt('a:0', 'C')
	expect(main.kept.frames['a:0']).toBe('')
})

test('pictures that people delete come back by undo; what has come since stays', async () => {
	startMain({ 'a:0': 'A', 'a:1': 'B', 'b:0': 'D' })
	await changeMedia(() => ({ variants: { 'a:0': ['A', 'C'], 'b:0': ['D'] } }))
	const before = await readMedia()
	removeVariantAt('a:0', 'A')
	removeImageSlotFor('a', 0)
	removeVariantAt('b:0', 'D')
	await adoptFrame('b:0', 'late')
	expect([stepBack(), stepBack(), stepBack()]).toEqual([true, true, true])
	const { frames, variants } = await readMedia()
	expect(frames).toEqual({ ...before.frames, 'b:0': 'late' })
	expect(variants).toEqual({ 'a:0': ['A', 'C'], 'a:1': [], 'b:0': ['D', 'late'] })
})

test('a batch makes only the first frames that are missing, and films no shot twice', async () => {
	const main = startMain({ 'own:0': 'chosen' })
	let [running, most] = [0, 0]
	main.answer({
		ai: {
			async generateImage({ shotId }) {
				most = Math.max(most, ++running)
				await new Promise((resolve) => setTimeout(resolve, 5))
				running--
				if (shotId === 's2') throw new Error('Too many requests')
				return { assetUrl: `${shotId}.png` } as never
			},
		},
	})
	const shots = ['own', 's1', 's2', 's3', 's4', 's5'].map(shot)
	expect(await filmShots(shots, true, settings)).toBe(true)
	expect(most).toBe(3)
	expect(main.filmed.toSorted()).toEqual([
		'own i2v chosen',
		's1 i2v s1.png',
		's2 t2v',
		's3 i2v s3.png',
		's4 i2v s4.png',
		's5 i2v s5.png',
	])
	expect(await filmShots(shots, false, settings)).toBe(false)
	// Done a moment ago: the page has not heard of it yet.
	Object.assign(main.films[0]!, { status: 'completed', assetUrl: 'film.mp4' })
	expect(await filmShots(shots, true, settings)).toBe(false)
	expect(main.filmed).toHaveLength(6)
})

test('the cast goes along with first frames, after what people have picked; who says nothing is not ordered', async () => {
	const main = startMain({ 'a:1': 'picked' })
	const asked: unknown[] = []
	const models = [{ modelId: 'doubao-seedream-5-5-261028', caps: ['Image'] }]
	const person = (name: string, cover: string, presentInLatestParse = true) => ({
		...{ category: 'character', name, cover, presentInLatestParse },
	})
	main.answer({
		routes: { resolve: () => ({ providerId: 'p', modelId: models[0]!.modelId }) },
		providers: { list: () => [{ id: 'p', type: 'doubao', models }] as never, tasks: () => ({}) },
		project: {
			getAssets: () => ({
				...{ 'character:Mara (old)': person('Mara', 'old.png', false), 'character:Jon': person('JON', 'jon.png') },
				...{
					'character:MARA': person('MARA', 'mara.png'),
					'prop:Eve': { ...person('Eve', 'no.png'), category: 'prop' },
				},
			}),
		},
		ai: {
			generateImage: ({ shotId, refAssetUrls, prompt }) => {
				asked.push([shotId, refAssetUrls, prompt.split(',')[0]])
				return { assetUrl: `${shotId}.png` } as never
			},
		},
	})
	const withCast = (id: string, ...chars: string[]) => ({ ...shot(id), chars })
	toggleRefSel('a', 1, 3)
	const wordless = { ...withCast('mute', 'Mara'), desc: ' ' }
	const called = { ...withCast('a', 'Mara (V.O.)', 'Eve', 'Jon', 'MARA'), desc: '@Mara waits' }
	expect(await filmShots([called, withCast('b'), wordless], true, settings)).toBe(true)
	expect(asked).toEqual([
		['a', ['picked', 'mara.png', 'jon.png'], 'Mara waits'],
		['b', undefined, 'What b shows'],
	])
	expect(main.filmed).toHaveLength(2)
})

test('a style and pictures that are wired into the storyboard go along with frames, its words with films too', async () => {
	const main = startMain()
	const pictures: unknown[] = []
	const filmed: unknown[] = []
	const models = [{ modelId: 'doubao-seedream-5-5-261028', caps: ['Image'] }]
	main.answer({
		routes: { resolve: () => ({ providerId: 'p', modelId: models[0]!.modelId }) },
		providers: { list: () => [{ id: 'p', type: 'doubao', models }] as never, tasks: () => ({}) },
		ai: {
			generateImage: ({ prompt, refAssetUrls }) => {
				pictures.push([prompt, refAssetUrls])
				return { assetUrl: 'a.png' } as never
			},
		},
		jobs: {
			enqueue: ({ prompt, refAssetUrls }) => {
				filmed.push([prompt, refAssetUrls])
				return { jobId: 'j' }
			},
		},
	})
	const ink = { positivePrompt: 'ink', useCoverAsRef: true, coverAssetUrl: 'vellora-asset://ink' }
	onTestFinished(() => setBoard({ nodes: [], edges: [] }))
	const coat = { id: 'coat', type: 'image', label: 'Coat', data: { imageUrl: 'coat.png' } }
	setBoard(wiredIntoStoryboard({ id: 'style', type: 'style', data: ink }, coat))
	const filming = filmShots([shot('a')], true, settings)
	setBoard({ nodes: [], edges: [] })
	expect(await filming).toBe(true)
	expect(pictures).toEqual([['What a shows, MS\nStyle: ink.', ['coat.png', 'vellora-asset://ink']]])
	expect(filmed).toEqual([['What a shows, MS, Static\nStyle: ink.', undefined]])
})

test('a first frame is made anew for other words, another style or another shape, unless a candidate fits', async () => {
	const main = startMain({ 'old:0': 'former.png', 'own:0': 'upload.png' })
	// Of an earlier release; nearer to upright its model had none.
	main.pictures.push({ shotId: 'old', imgIdx: 0, assetUrl: 'former.png', createdAt: 1, ratio: '2:3' })
	main.answer({
		ai: {
			generateImage({ shotId = '', imgIdx = 0, brief, ratio, prompt }) {
				if (prompt.startsWith('Snow')) throw new Error('Too many requests')
				const assetUrl = `${main.pictures.length} ${ratio}`
				main.pictures.unshift({ shotId, imgIdx, assetUrl, createdAt: 2, brief, ratio })
				return { assetUrl } as never
			},
		},
	})
	const shots = ['new', 'old', 'own'].map(shot)
	const film = async (settings: Partial<BatchSettings> = {}, wanted = shots) => {
		main.films.length = main.filmed.length = 0
		await filmShots(wanted, false, { ratio: '9:16', audio: true, ...settings })
		return main.filmed.toSorted()
	}
	const upright = ['new i2v 1 9:16', 'old i2v former.png', 'own i2v upload.png']
	expect(await film()).toEqual(upright)
	expect(await film({ ratio: '16:9' })).toEqual(['new i2v 2 16:9', 'old i2v 3 16:9', 'own i2v upload.png'])
	// Another vendor only comes near the shape.
	expect(await film({ ratio: '2:3', filmRatio: '9:16' })).toEqual(upright)
	expect(main.kept.frames['new:0']).toBe('1 9:16')

	onTestFinished(() => setBoard({ nodes: [], edges: [] }))
	setBoard(wiredIntoStoryboard({ id: 'style', type: 'style', data: { positivePrompt: 'ink' } }))
	expect(await film()).toEqual(['new i2v 4 9:16', 'old i2v 5 9:16', 'own i2v upload.png'])
	setBoard({ nodes: [], edges: [] })
	expect(await film()).toEqual(upright)

	const reworded = shots.map((shot) => ({ ...shot, desc: 'Snow' }))
	pickFrame('old:0', 'former.png', briefOf(reworded[1]!, { filmRatio: '9:16', material: materialNow() }))
	const mixed = ['late i2v 6 9:16', 'new t2v', 'old i2v former.png', 'own i2v upload.png']
	expect(await film({}, [...reworded, shot('late')])).toEqual(mixed)
	stepBack()
	const undone = ['more i2v 7 9:16', 'new t2v', 'old t2v', 'own i2v upload.png']
	expect(await film({}, [...reworded, shot('more')])).toEqual(undone)
})

test('a batch of pictures alone makes those that are missing or outdated, and no films', async () => {
	const main = startMain({ 'own:0': 'upload.png' })
	main.answer({
		ai: {
			generateImage({ shotId = '', brief, prompt }) {
				if (prompt.startsWith('Snow')) throw new Error('Too many requests')
				const assetUrl = `${main.pictures.length}.png`
				main.pictures.unshift({ shotId, imgIdx: 0, assetUrl, createdAt: 2, brief, ratio: '9:16' })
				return { assetUrl } as never
			},
		},
	})
	const make = (...shots: ShotRecord[]) => filmShots(shots, true, { ...settings, picturesOnly: true })
	const model = { providerId: 'p', modelId: 'm' }
	main.answer({
		routes: { resolve: (task) => (task === 'text-to-image' ? model : Promise.reject(new Error('No films'))) },
	})
	expect(await make(shot('own'), shot('a'), shot('b'))).toBe(true)
	const rained = { ...shot('a'), desc: 'Rain' }
	await make(rained, shot('b'))
	expect([main.pictures.length, main.kept.frames]).toEqual([
		3,
		{ 'own:0': 'upload.png', 'a:0': '2.png', 'b:0': '1.png' },
	])
	// The words of before have their picture still.
	await make(shot('a'))
	expect([main.pictures.length, main.kept.frames['a:0']]).toEqual([3, '0.png'])

	expect(await make(shot('c'), { ...shot('b'), desc: 'Snow' })).toBe(false)
	expect([main.kept.frames['c:0'], main.filmed, useBatch.getState().error]).toEqual(['3.png', [], 'Too many requests'])
	dismissBatchError()
})

test('when no first frame can be made, the shots without one are not filmed, and the reason stays', async () => {
	const main = startMain({ 'own:0': 'chosen' })
	main.answer({ ai: { generateImage: () => Promise.reject(new Error('Incorrect API key')) } })
	expect(await filmShots(['own', 's1', 's2'].map(shot), true, settings)).toBe(false)
	expect(main.filmed).toEqual(['own i2v chosen'])
	expect(useBatch.getState()).toEqual({ isPending: false, error: 'Incorrect API key' })

	main.answer({ routes: { resolve: () => Promise.reject(new Error('No provider')) } })
	await filmShots([shot('s3')], true, settings)
	expect(useBatch.getState().error).toBe('No provider')
	dismissBatchError()
	expect(useBatch.getState().error).toBeUndefined()
})

test('a batch waits for pictures that people have asked for, and films from them though one was refused', async () => {
	const main = startMain()
	let made = 0
	main.answer({
		ai: {
			async generateImage() {
				const isFirst = made++ === 0
				await new Promise((resolve) => setTimeout(resolve, 50))
				if (!isFirst) throw new Error('Too many requests')
				return { assetUrl: 'asked.png' } as never
			},
		},
	})
	const keep = (place: string, url: string) => void adoptFrame(place, url)
	void makePictures('a:0', { name: 'a', count: 2, request: { prompt: 'x', ratio: '9:16' }, keep })
	expect(await filmShots([shot('a')], true, settings)).toBe(true)
	expect([made, main.filmed]).toEqual([2, ['a i2v asked.png']])
})

test('nobody pays for shots that are deleted before their turn in a batch', async () => {
	const main = startMain()
	const shots = [1, 2, 3, 4].map((number) => {
		return { ...shot(`s${number}`), scene: 'S01', parsed: { ...blankShot(), number } } as ShotRecord
	})
	const scene = { index: 0, shots: shots.map(({ parsed }) => parsed) }
	const project = { projectId: 'default' }
	mainQueryClient.setQueryData(queryCatalog.script.latestForProject.queryKey(project), { result: { scenes: [scene] } })
	mainQueryClient.setQueryData(queryCatalog.project.getShots.queryKey(project), {})
	const drawn: (string | undefined)[] = []
	main.answer({
		project: { setShots: () => ({}) as never },
		ai: {
			generateImage({ shotId }) {
				if (drawn.length === 0) for (const { parsed } of [shots[0]!, shots[3]!]) deleteShot('S01', parsed)
				drawn.push(shotId)
				return { assetUrl: `${shotId}.png` } as never
			},
		},
	})
	expect(await filmShots(shots, true, settings)).toBe(true)
	expect(drawn).toEqual(['s1', 's2', 's3'])
	expect(main.filmed.toSorted()).toEqual(['s2 i2v s2.png', 's3 i2v s3.png'])
})

test('shots that are deleted meanwhile count as neither made nor refused', async () => {
	const main = startMain()
	const shots = [1, 2].map((number) => {
		return { ...shot(`s${number}`), scene: 'S01', parsed: { ...blankShot(), number } } as ShotRecord
	})
	const project = { projectId: 'default' }
	const scene = { index: 0, shots: [shots[0]!.parsed] }
	mainQueryClient.setQueryData(queryCatalog.script.latestForProject.queryKey(project), { result: { scenes: [scene] } })
	mainQueryClient.setQueryData(queryCatalog.project.getShots.queryKey(project), {})
	main.answer({ ai: { generateImage: () => Promise.reject(new Error('Incorrect API key')) } })
	expect(await filmShots(shots, true, settings)).toBe(false)
	expect(main.filmed).toEqual([])
	dismissBatchError()
})

test('a shot whose first frame an outage keeps back is not filmed from words, but once the frame can be made', async () => {
	const main = startMain({})
	let outages = [
		'fetch failed: other side closed',
		'The answer broke off: terminated',
		'MiniMax image generation HTTP 503: Down',
	]
	main.answer({
		ai: {
			generateImage({ shotId }) {
				if (shotId === 'refused') throw new Error('Too many requests')
				const outage = shotId === 'made' ? undefined : outages.shift()
				if (outage) throw new Error(outage)
				return { assetUrl: `${shotId}.png` } as never
			},
		},
	})
	const shots = ['made', 'refused', 'a', 'b', 'c'].map(shot)
	expect(await filmShots(shots, true, settings)).toBe(false)
	expect(main.filmed.toSorted()).toEqual(['made i2v made.png', 'refused t2v'])
	expect(useBatch.getState().error).toBe('MiniMax image generation HTTP 503: Down')
	outages = []
	expect(await filmShots(shots, true, settings)).toBe(true)
	expect(main.filmed.slice(2).toSorted()).toEqual(['a i2v a.png', 'b i2v b.png', 'c i2v c.png'])
})

function stubStorage(): Map<string, string> {
	const stored = new Map<string, string>()
	vi.stubGlobal('localStorage', {
		getItem: (key: string) => stored.get(key) ?? null,
		setItem: (key: string, value: string) => void stored.set(key, value),
		removeItem: (key: string) => void stored.delete(key),
	})
	onTestFinished(() => void vi.unstubAllGlobals())
	return stored
}

test('a page that outlives the app for a moment forgets nothing of its batch', async () => {
	const stored = stubStorage()
	const main = startMain()
	const gone = () => Promise.reject(new Error('The connection to the app has ended'))
	main.answer({
		ai: {
			generateImage() {
				main.answer({ jobs: { listShotFilms: gone } })
				return gone()
			},
		},
	})
	expect(await filmShots([shot('a')], true, settings)).toBe(false)
	expect([...stored.values()].join()).toContain('"a"')
	dismissBatchError()
})

test('a batch that ended with the app goes on with what was left, once the frames in the queue are there', async () => {
	const stored = stubStorage()
	const main = startMain()
	const asked: (string | undefined)[] = []
	main.answer({
		ai: {
			generateImage({ shotId }) {
				asked.push(shotId)
				return (shotId === 'a' ? { assetUrl: 'a.png' } : new Promise(() => {})) as never
			},
		},
	})
	const shots = ['a', 'b', 'noted too late'].map(shot)
	void filmShots(shots, true, { ...settings, ratio: '2:3', filmRatio: '9:16' })
	await vi.waitFor(() => expect(main.filmed).toEqual(['a i2v a.png']))
	// The page is gone; the picture that it had asked for is not.
	await vi.waitFor(() => expect([...stored.values()].join()).not.toContain('"a"'))
	useBatch.setState({ isPending: false })
	main.films.push({ shotId: 'noted too late', status: 'completed', assetUrl: 'film.mp4', createdAt: Date.now() })
	let isMaking = true
	main.answer({
		plugins: { listProviderContributions: () => [] },
		providers: { list: () => [], tasks: () => ({}) },
		jobs: {
			list({ status }) {
				if (status !== 'active') return { rows: [] } as never
				const rows = isMaking ? [{ status, input: { shotId: 'b', projectId: 'default' } }] : []
				if (!isMaking) {
					const brief = briefOf(shots[1]!, { filmRatio: '9:16', material: materialNow() })
					main.pictures.push({ shotId: 'b', imgIdx: 0, assetUrl: 'late.png', createdAt: 1, brief })
				}
				isMaking = false
				return { rows } as never
			},
		},
	})
	await resumeBatch(() => shots)
	expect(main.filmed).toEqual(['a i2v a.png', 'b i2v late.png'])
	expect([asked, [...stored]]).toEqual([['a', 'b', 'noted too late'], []])
})

test.each([
	['new pictures', { picturesOnly: true }, []],
	['films from new first frames', {}, ['m i2v new.png', 'n i2v n.png']],
])('a batch of %s that is cut off pays for none twice, and makes the others', async (_, more, filmed) => {
	const stored = stubStorage()
	const main = startMain({ 'm:0': 'old.png', 'n:0': 'older.png' })
	const look = { filmRatio: '9:16', material: materialNow() }
	const [m, n] = [shot('m'), shot('n')]
	const former = { imgIdx: 0, createdAt: 1, brief: 'other words' }
	main.pictures.push({ ...former, shotId: 'm', assetUrl: 'old.png' })
	main.pictures.push({ ...former, shotId: 'n', assetUrl: 'older.png' })
	const asked: unknown[] = []
	const draw = (answer: (shotId?: string) => unknown) => ({
		generateImage({ shotId }: { shotId?: string }) {
			asked.push(shotId)
			return answer(shotId) as never
		},
	})
	main.answer({ ai: draw(() => new Promise(() => {})) })
	void filmShots([m, n], true, { ...settings, ...more })
	await vi.waitFor(() => expect(asked).toEqual(['m', 'n']))

	// The page is gone; one of the two pictures is made all the same.
	useBatch.setState({ isPending: false })
	main.pictures.unshift({ shotId: 'm', imgIdx: 0, assetUrl: 'new.png', createdAt: Date.now(), brief: briefOf(m, look) })
	movePictureRuns(new Map([m, n].map(({ id }) => [`${id}:0`, undefined])))
	main.answer({
		plugins: { listProviderContributions: () => [] },
		providers: { list: () => [], tasks: () => ({}) },
		jobs: { list: () => ({ rows: [] }) as never },
		ai: draw((shotId) => ({ assetUrl: `${shotId}.png` })),
	})
	await resumeBatch(() => [m, n])
	expect([asked, main.kept.frames]).toEqual([['m', 'n', 'n'], { 'm:0': 'new.png', 'n:0': 'n.png' }])
	expect([main.filmed.toSorted(), [...stored]]).toEqual([filmed, []])
})

test('a batch ends in the project where it was begun; shots of the same ids in another one have their own', async () => {
	const main = startMain()
	const landed: string[] = []
	let finish = () => {}
	const made = new Promise<void>((resolve) => (finish = resolve))
	main.answer({
		project: {
			setStoryboardFrames({ projectId, entries }) {
				landed.push(...entries.map(({ key, value }) => `${projectId} ${key} ${value}`))
				return {}
			},
		},
		jobs: {
			enqueue({ projectId, shotId, imageAssetUrl }) {
				landed.push(`${projectId} ${shotId} ${imageAssetUrl}`)
				return { jobId: 'j' }
			},
		},
		ai: {
			generateImage: async ({ projectId }) => {
				await made
				return { assetUrl: `${projectId}.png` } as never
			},
		},
	})
	onTestFinished(() => useWorkspace.setState({ projectId: undefined }))
	useWorkspace.setState({ projectId: 'one' })
	toggleRefSel('a', 1, 3)
	const filming = filmShots([shot('a')], true, settings)
	useWorkspace.setState({ projectId: 'two' })
	expect([useBatch.getState().isPending, useShotSlots.getState().refSelByShot]).toEqual([false, {}])
	finish()
	expect(await filming).toBe(true)
	expect(landed).toEqual(['one a:0 one.png', 'one a one.png'])
	expect((await readMedia()).frames).toEqual({})
})

test('a film from the computer reaches its own project, also while another one is open', async () => {
	const main = startMain()
	const landed: string[] = []
	let arrive = () => {}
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
	vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
		Object.defineProperty(this, 'files', { value: files })
		this.dispatchEvent(new Event('change'))
	})
	onTestFinished(() => useWorkspace.setState({ projectId: undefined }))
	localStorage.setItem('vellora:locale', 'en-US')
	useWorkspace.setState({ projectId: 'one' })
	const props = { shot: { ...shot('a'), frames: {} } as DecoratedShot, prompt: '', ratio: '9:16' }
	const { unmount } = render(createElement(ShotVideoGenerator, props), { wrapper: LocaleProvider })
	fireEvent.click(screen.getByText('Upload video'))
	await vi.waitFor(() => expect(main.asked).toContain('assets.upload'))
	unmount()
	useWorkspace.setState({ projectId: 'two' })
	arrive()
	await vi.waitFor(() => expect(landed).toEqual(['one a:-1 own.mp4']))
})

test('a picture that people order with words that they never save is filmed, and also once they save them', async () => {
	const main = startMain()
	const look = { filmRatio: '9:16', material: materialNow() }
	const [stored, written] = [shot('a'), { ...shot('a'), desc: 'Snow' }]
	main.pictures.push({ shotId: 'a', imgIdx: 0, assetUrl: 'snow.png', createdAt: 1, brief: briefOf(written, look) })
	await adoptFrame('a:0', 'snow.png', 'default', briefOf(stored, look))
	for (const wanted of [stored, written]) {
		main.films.length = 0
		await filmShots([wanted], false, settings)
	}
	expect(main.filmed).toEqual(['a i2v snow.png', 'a i2v snow.png'])
})

test('a picture of a bucket is copied into its shot: its address ends', async () => {
	const main = startMain()
	main.answer({ assets: { importFromUrl: ({ url }) => ({ assetUrl: `vellora-asset://${url.at(-1)}` }) as never } })
	await readMedia()
	await pickWired('a:0', 'https://bucket.example/signed/1', '')
	await pickWired('a:1', 'vellora-asset://own', '')
	expect((await readMedia()).frames).toEqual({ 'a:0': 'vellora-asset://1', 'a:1': 'vellora-asset://own' })
})

test('why a picture was refused is told as long as the shot wants that one', () => {
	const failed = [{ input: { shotId: 'a', imgIdx: 0, brief: 'Rain' }, error: 'Busy' }] as Partial<JobRecord>[]
	const refused = (brief: string) => refusedFrames(failed as JobRecord[], { 'a:0': 'older' }, new Map([['a', brief]]))
	expect([...refused('Rain'), ...refused('Snow')]).toEqual([['a', 'Busy']])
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
	const rest = { ...output, imgIdx: -1, projectId: 'default' }
	main.films[0]!.status = 'failed'
	main.answer({
		jobs: {
			get: (id) => ({ id, input: { ...input, ...rest } }) as never,
			retry: (id) => ({ success: retried.push(id) > 0 }),
		},
	})
	await filmShots([shot('a')], true, settings)
	await filmShots([shot('a')], true, { ...settings, audio: false })
	expect(retried).toEqual(['1'])
	expect(main.filmed).toHaveLength(2)
})

test('what lands before anything was read is laid over what is stored', async () => {
	const main = startMain({ 'a:0': 'A' })
	await changeMedia(({ frames }) => ({ frames: { 'a:1': `after ${frames['a:0']}` } }))
	expect(main.kept.frames).toEqual({ 'a:0': 'A', 'a:1': 'after A' })
})

test('a picture takes along what it was ordered with, and an upload nothing', async () => {
	const input = { prompt: 'Rain', ratio: '1536x1024', chosenRatio: '3:2', refAssetUrls: ['cast'], shotId: 'a' }
	const job = { type: 'image_gen', input, result: { assetUrls: ['made'] }, providerId: 'p', modelId: 'm' }
	startMain().answer({ jobs: { listOfShot: () => [{ type: 'video_gen', input: {} }, job] as JobRecord[] } })
	expect(await orderedFor('a', 'made')).toEqual({
		...{ prompt: 'Rain', refFileIds: ['cast'], aspectRatio: '3:2', chosenRatio: '3:2' },
		...{ providerId: 'p', model: 'm' },
	})
	expect(await orderedFor('a', 'own')).toEqual({})
})
