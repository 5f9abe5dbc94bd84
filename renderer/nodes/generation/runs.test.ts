// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type CanvasEdge, type CanvasNode, type JobRecord, type ProviderView, reasonText } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { nodeById, setCamera, setEdges, setNodes, setSelectedNodeIds, updateNode, useCanvas } from '../../canvas/store'
import { trailCamera } from '../../canvas/view/drawnView'
import { deleteNode } from '../../canvas/workspace/actions/changeBoard'
import { duplicateSelection } from '../../canvas/workspace/actions/duplicateNodes'
import { moveNode } from '../../canvas/workspace/actions/moveNodes'
import { redo, undo } from '../../canvas/workspace/actions/undo'
import { startDocumentLife } from '../../canvas/workspace/documentLife'
import { recordStep, restartHistory } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { registerNodes } from '..'
import { settledData } from '../assets/mediaFiles'
import { fillNode } from '../assets/nodeUploads'
import { pickPrimary, toggleGrid } from '../bodies/ResultGrid'
import { buildNGridRequest } from '../jobs/composerRequests'
import { orderLipsync } from '../model3d/orderLipsync'
import { findComposer } from './findComposer'
import { followRetries } from './followRetries'
import { followRuns, quoteRetry, retryRun, runJobInNode, startRun, useRunDelay } from './runs'
import { putInSuccessor, successorIn } from './successor'
import { JOB_POLL_DELAY_MS } from './watchJob'

// Runs once for all tests while this module loads. The board, the jobs and the answers of the main
// process are set up anew before each test instead.
registerNodes()

/** The jobs in the main process, the newest one last. */
let jobs: Map<string, JobRecord>
/**
 * While this is set, `order` and the default `routes.resolve` both throw it. A test can thus have
 * an order refused, or have it fail even earlier, when a provider is looked for.
 */
let refusal: string | undefined
/**
 * The requests that reached the default `jobs.enqueue`, oldest first. Retries and compositions
 * don't pass through it, so its length tells how many new jobs were ordered that way.
 * `pages.asked` is something else: it holds the names of the calls.
 */
let asked: object[]
/** How long the main process takes to accept an order, for example because skills rewrite the prompt first. */
let enqueueMs: number
let pages: ReturnType<typeof answerPages>
let stop: () => void

/**
 * Accepts an order as the main process would. A refusal comes at once, but the job is only stored
 * after `enqueueMs`, so until then `jobs.get` answers `null` for a new id. Enqueuing, retrying and
 * composing all end here.
 */
const order = async (id = '', { type = 'image_gen', nodeId, ...input }: Partial<JobRecord>) => {
	if (refusal) throw new Error(refusal)
	if (enqueueMs > 0) await new Promise((resolve) => setTimeout(resolve, enqueueMs))
	const status = JSON.stringify(input).includes('"job:') ? 'queued' : 'active'
	// The record starts afresh, also for a retry: `error`, `firstSubmitAt` and `providerId` of the
	// failed attempt are gone, and `input` is empty instead of holding the request. Tests that
	// depend on these fields have to set them with `change`, and again after each retry.
	jobs.set(id, { id, type, nodeId, status, progress: 40, input: {}, attempts: 0, createdAt: 1 })
	return { jobId: id }
}
/**
 * A `Map` keeps its keys in the order in which they were first set. A job that is changed or
 * retried therefore keeps its place, and only a new id becomes the last one. Without jobs this is
 * an empty string.
 */
const lastJob = () => [...jobs.keys()].at(-1) ?? ''

/**
 * The default size of 180 by 320 has the ratio 9:16. Some tests below rely on that, either because
 * the node is reshaped or because its shape decides the ratio of a film.
 */
const node = (id: string, type: string, data = {}): CanvasNode => {
	return { id, type, label: id, x: 0, y: 0, width: 180, height: 320, layerId: 'layer-main', data }
}
const dataOf = (id: string) => useCanvas.getState().nodes.find((one) => one.id === id)?.data
const urls = (...names: string[]) => names.map((name) => `vellora-asset://asset/${name}`)
/**
 * Merges the news into a job's record and then lets one polling delay pass. No event is published,
 * so the page can only learn of the change by asking. The job must exist already, and the returned
 * promise must be awaited before the node is looked at.
 */
const change = (id: string, news: Partial<JobRecord>) => {
	jobs.set(id, { ...jobs.get(id)!, ...news })
	return vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
}
/**
 * Files and ids get the same names, so that `finish(id, 'a', 'b')` yields two results with `a` as
 * the first. Provider `p` and model `m` are also what the default route resolves to.
 */
const finish = (id: string, ...names: string[]) =>
	change(id, {
		status: 'completed',
		result: { assetUrls: urls(...names), fileIds: names },
		providerId: 'p',
		modelId: 'm',
	})
const failLast = (error: string) => change(lastJob(), { status: 'failed', error })

beforeEach(() => {
	// Must come before `followRuns`, so that the timers of the watches run on the fake clock that
	// the tests advance.
	vi.useFakeTimers()
	// jsdom has no `matchMedia`. This one says yes to every query.
	vi.stubGlobal('matchMedia', () => ({ matches: true }))
	// Several tests compare whole English messages, so the language must not depend on the
	// machine.
	localStorage.setItem('vellora:locale', 'en-US')
	jobs = new Map()
	refusal = undefined
	asked = []
	enqueueMs = 0
	pages = answerPages({
		jobs: {
			get: (id) => jobs.get(id) ?? null,
			enqueue(request) {
				asked.push(request)
				return order(request.jobId, request)
			},
			// Hands the stored record back to `order`, which takes over the type and the node's
			// id. The job keeps its own id, and nothing is added to `asked`.
			retry: (id) => order(id, jobs.get(id)!).then(() => ({ success: true })),
		},
		gen: { ngridImage: async (request) => ({ ...(await order(request.jobId, request)), result: {} as never }) },
		routes: {
			resolve: () => {
				if (refusal) throw new Error(refusal)
				return { providerId: 'p', modelId: 'm' }
			},
		},
	})
	// The film begins with a finished result, so that tests can tell whether older results are
	// kept, replaced or lost.
	const old = { videoUrl: urls('old')[0], assetUrls: urls('old'), fileIds: ['old'], aspectRatio: '9:16' }
	setNodes([
		node('picture', 'image', { aspectRatio: '1:1' }),
		node('film', 'video', old),
		node('step', 'process', { aspectRatio: '1:1' }),
	])
	// Makes the board above the starting point of the history, so that `undo` can't take the nodes
	// themselves away.
	restartHistory()
	stop = followRuns()
})
// The watches end before the real timers return, so that they clear their timers on the clock that
// started them.
afterEach(() => {
	stop()
	vi.useRealTimers()
	vi.unstubAllGlobals()
})

test('results land in the node as it is by then, and undoing other edits keeps them', async () => {
	await startRun('picture', 'a cat')
	expect(dataOf('picture')).toMatchObject({ status: 'active', jobId: lastJob(), prompt: 'a cat' })
	recordStep()
	// The seed and the move stand for edits made while the job runs. They must survive its
	// arrival, which holds because `withResults` builds on the node's data of that moment and not
	// on a copy from the time of the order.
	setNodes((nodes) => nodes.map((one) => ({ ...one, data: { ...one.data, seed: 7 } })))
	moveNode('picture', 500, 0)
	recordStep()
	await finish(lastJob(), 'a', 'b')
	const landed = { status: 'completed', assetUrls: urls('a', 'b'), imageUrl: urls('a')[0], providerId: 'p', model: 'm' }
	expect(dataOf('picture')).toMatchObject({ ...landed, seed: 7 })
	// The node was 180 by 320 and its ratio is `1:1`, so the arriving picture makes it 180 by 180.
	expect(useCanvas.getState().nodes[0]).toMatchObject({ width: 180, height: 180 })
	expect(dataOf('picture')).not.toHaveProperty('jobId')
	// The first `undo` takes back the seed and the move, the next two the prompt with its
	// description. The results belong to none of these steps and stay through all three.
	undo()
	expect(dataOf('picture')).toMatchObject(landed)
	expect(dataOf('picture')).not.toHaveProperty('seed')
	expect(useCanvas.getState().nodes[0]).toMatchObject({ description: 'Prompt: a cat', data: { prompt: 'a cat' } })
	undo()
	undo()
	expect(useCanvas.getState().nodes[0]).not.toHaveProperty('description')
	expect(dataOf('picture')).toMatchObject(landed)
	expect(dataOf('picture')).not.toHaveProperty('prompt')
})

test('nobody pays for a node that was left before its order went out', async () => {
	let answer = () => {}
	// Holds both runs at the search for a provider, which comes before the order. That leaves time
	// to replace the whole board.
	const slowly = new Promise<void>((resolve) => (answer = resolve))
	pages.answer({ routes: { resolve: () => slowly.then(() => ({ providerId: 'p', modelId: 'm' })) } })
	const sending = startRun('picture', 'a cat')
	const syncing = orderLipsync('film', { refMedia: 'face.png', audio: 'words.mp3' })
	setNodes([node('elsewhere', 'image')])
	answer()
	// The two differ in how they give up: `startRun` rejects, while `orderLipsync` simply
	// resolves. What counts for both is that neither request went out.
	await expect(sending).rejects.toThrow('Cancelled by user')
	await syncing
	expect(pages.asked.filter((name) => /enqueue|lipsync/.test(name))).toEqual([])
})

test('a result that is heard of arrives while the board moves, and any other once it rests', async () => {
	const stopTrailing = trailCamera()
	// Changes the record without `change`, because that would also advance the clock and let the
	// watches poll.
	const complete = (id: string) =>
		jobs.set(id, { ...jobs.get(id)!, status: 'completed', result: { assetUrls: urls('new'), fileIds: ['new'] } })
	await startRun('picture', 'a cat')
	await startRun('film', 'it jumps')
	// The keys come in the order of the two runs, so the first job is the picture's and the second
	// is the film's.
	const [heardOf = '', unheard = ''] = jobs.keys()
	// Fifty camera moves, 100 ms apart, keep the board in motion for five seconds. Both jobs are
	// completed in the first round, but only the picture's is announced by an event. The film's is
	// found by polling, which is held back until the camera rests.
	for (let x = 0; x < 50; x++) {
		setCamera((view) => ({ ...view, x }))
		await vi.advanceTimersByTimeAsync(100)
		if (x > 0) continue
		complete(unheard)
		complete(heardOf)
		pages.publish('jobs.events', [{ jobId: heardOf, phase: 'done' }])
	}
	expect([dataOf('picture')?.status, dataOf('film')?.status]).toEqual(['completed', 'active'])
	await vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
	expect(dataOf('film')?.status).toBe('completed')
	stopTrailing()
})

test('who asks for a film by two buttons pays for one', async () => {
	// The route takes a second, and the second button is pressed after half of it. At that time no
	// order has been sent yet, so the page itself must remember that a run has begun.
	pages.answer({ routes: { resolve: () => new Promise((resolve) => setTimeout(resolve, 1000)) } })
	const retried = retryRun('film')
	await vi.advanceTimersByTimeAsync(500)
	// The expectation is attached before the clock moves on. Otherwise the promise would reject
	// with nobody listening, which counts as an unhandled error.
	const sent = expect(startRun('film', 'snow')).rejects.toThrow('still running')
	await vi.advanceTimersByTimeAsync(2000)
	await Promise.all([retried, sent])
	expect(asked).toHaveLength(1)
})

test('undo takes something back each time, also after a change that was made while an order was on its way', async () => {
	// The order is on its way from 0 to 5000 ms and the move is recorded at 1000 ms. `orderInNode`
	// records its own step for the prompt only after the order, thus after the move. That late
	// step must not become an `undo` that visibly does nothing, so a single one has to bring `x`
	// back from 500 to 0.
	enqueueMs = 5000
	const sending = startRun('picture', 'a cat')
	await vi.advanceTimersByTimeAsync(1000)
	moveNode('picture', 500, 0)
	recordStep()
	await vi.advanceTimersByTimeAsync(5000)
	await sending
	undo()
	expect(nodeById('picture')?.x).toBe(0)
})

test('nothing is made without a file that is still on its way into the node, or into a wired one', async () => {
	// The picture feeds the film, so its unfinished upload has to stop both: the film because of
	// the wired node, the picture because of its own file.
	setEdges([{ id: 'e', sourceId: 'picture', targetId: 'film' } as CanvasEdge])
	useWorkspace.setState({ isOpen: true })
	let arrive = () => {}
	const filled = fillNode('picture', async () => {
		// `arrive` does nothing until `fillNode` has called this function and the promise exists.
		// From then on it ends the upload.
		await new Promise<void>((resolve) => {
			arrive = resolve
		})
		return () => ({ data: { imageUrl: urls('cat')[0] } })
	})
	for (const [id, prompt] of [
		['film', 'it jumps'],
		['picture', 'as a watercolour'],
	] as const)
		await expect(startRun(id, prompt)).rejects.toThrow('The file of "picture" is still being uploaded')
	expect(asked).toEqual([])
	arrive()
	// The page also reads the size of the picture, which takes a moment.
	await vi.advanceTimersByTimeAsync(10_000)
	await filled
	await startRun('film', 'it jumps')
	// Once the upload is over, the same film is ordered with the file that has arrived.
	expect(asked).toMatchObject([{ refAssetUrls: urls('cat') }])
})

test('a film waits for its picture, also one that is being made anew, and names it', async () => {
	setEdges(['film', 'grid'].map((id) => ({ id, sourceId: 'picture', targetId: id }) as CanvasEdge))
	setNodes((nodes) => [...nodes, node('grid', 'ngrid_image')])
	// The picture already shows an older file. While a new one is being made, the film must wait
	// for that instead of taking the old file.
	updateNode('picture', { name: 'Cat', data: { imageUrl: urls('old')[0] } })
	enqueueMs = 5000
	const ordered = [startRun('picture', 'a cat')]
	await vi.advanceTimersByTimeAsync(10)
	ordered.push(startRun('film', 'it jumps'))
	await vi.advanceTimersByTimeAsync(1000)
	// After about a second only the picture's order has gone out. The film's refers to the
	// picture's job, so it is held until the main process has accepted that one.
	expect(asked).toHaveLength(1)
	// The two orders take 5 seconds each, one after the other. They are through at about 10
	// seconds, and the clock then stands at about 11.
	await vi.advanceTimersByTimeAsync(10_000)
	await Promise.all(ordered)
	const [pictureId = '', filmId = ''] = [...jobs.keys()]
	expect(asked[1]).toMatchObject({ mode: 'i2v', refAssetUrls: [`job:${pictureId}`] })
	expect(dataOf('film')?.status).toBe('waiting-upstream')
	// Unlike a film, a composition can't wait for a job. `findComposer` refuses, and the call
	// still resolves, because the refusal is shown in the node.
	await runJobInNode('grid', async (node, board) =>
		findComposer(node, board, buildNGridRequest(node, board).refAssetUrls),
	)
	expect(dataOf('grid')).toMatchObject({
		status: 'failed',
		error: '"Cat" is still being made. Try again once it is done.',
	})

	await finish(pictureId, 'cat')
	await change(filmId, { status: 'active' })
	expect(dataOf('film')?.status).toBe('active')
	// The input now names the finished picture instead of its job, as it does once the file is
	// there. The retry must still recognise the request as the same one and keep the job's id.
	await change(filmId, { status: 'failed', error: 'No network', input: { ...asked[1], refAssetUrls: urls('cat') } })
	// The vendor may have the film, and it is paid for. So the same job continues.
	enqueueMs = 0
	await retryRun('film')
	expect(dataOf('film')).toMatchObject({ status: 'active', jobId: filmId })

	// The picture that the film waits for has failed. A film that was ordered now would be paid without the picture.
	updateNode('picture', { data: { ...dataOf('picture'), status: 'failed' } })
	// Puts the reference to the picture's job back into the input, so that the film again depends
	// on a picture that has failed. The retry then only leaves its reason in the node, and `asked`
	// stays at the two orders from above.
	await change(filmId, { status: 'failed', input: { ...asked[1] } })
	await retryRun('film')
	expect(dataOf('film')?.error).toBe('"Cat" has failed. Have it made again first, or disconnect it.')
	expect(asked).toHaveLength(2)
})

test('a film is followed though its picture arrives while the film is being ordered', async () => {
	setEdges([{ id: 'e', sourceId: 'picture', targetId: 'film' } as CanvasEdge])
	await startRun('picture', 'a cat')
	enqueueMs = 5000
	const ordered = startRun('film')
	// The film's order is still on its way and its job isn't stored yet, so `lastJob` is the
	// picture's here. After the delay below it is the film's.
	await finish(lastJob(), 'cat')
	await vi.advanceTimersByTimeAsync(5000)
	await ordered
	await finish(lastJob(), 'jump')
	expect(dataOf('film')).toMatchObject({ status: 'completed', assetUrls: urls('jump', 'old') })
})

test.each([
	['picture', 'imageUrl'],
	['film', 'videoUrl'],
])('new results of a %s come before the older ones, also one that an agent has placed', async (id, key) => {
	// Leaves only a single address in the node, without the lists `assetUrls` and `fileIds`. The
	// file must still count as an older result and end up last.
	setNodes((nodes) => nodes.map((one) => (one.id === id ? { ...one, data: { [key]: urls('placed')[0] } } : one)))
	restartHistory()
	const run = async (...names: string[]) => {
		await startRun(id)
		await finish(lastJob(), ...names)
	}
	await run('a', 'b')
	// The first run gives `a, b, placed`. Picking index 1 makes that `b, a, placed`, and the next
	// run puts `c` in front: `c, b, a, placed`.
	pickPrimary(id, 1, key as 'imageUrl')
	await run('c')
	expect(dataOf(id)).toMatchObject({ [key]: urls('c')[0], assetUrls: urls('c', 'b', 'a', 'placed') })
	toggleGrid(id)
	expect(nodeById(id)).toMatchObject({ width: 366, data: { expanded: true } })
	// Takes back what was done by hand since the history was restarted. All four results remain.
	undo()
	undo()
	expect(dataOf(id)?.assetUrls).toHaveLength(4)
})

test('a new track takes the place of the old one in a node of the same size, and undo brings that back', async () => {
	const old = { audioUrl: urls('mine')[0], audioName: 'mine.mp3' }
	setNodes([{ ...node('sound', 'audio', old), width: 280, height: 130 }])
	restartHistory()
	await startRun('sound', 'Run!')
	await finish(lastJob(), 'spoken')
	expect(useCanvas.getState().nodes[0]).toMatchObject({ width: 280, height: 130 })
	expect(dataOf('sound')).toMatchObject({ audioUrl: urls('spoken')[0], model: 'm', status: 'completed' })
	// The name belonged to the old file and would be wrong beside the new track.
	expect(dataOf('sound')).not.toHaveProperty('audioName')
	// Other than with pictures and films, the old track isn't kept in a list. `undo` is the way
	// back to it, so here the arrival itself has to be undoable.
	undo()
	expect(dataOf('sound')).toMatchObject(old)
})

test.each([
	['model3d', 'threed_gen', { modelUrl: urls('mine')[0], modelName: 'mine.glb' }, 'modelUrl'],
	['audio', 'audio_gen', { audioUrl: urls('mine')[0], audioName: 'mine.mp3' }, 'audioUrl'],
])(
	'what arrives in a %s node leaves a file there that was put into it meanwhile',
	async (type, jobType, mine, shown) => {
		setNodes([node('made', type, { status: 'active', jobId: 'job' })])
		jobs.set('job', { id: 'job', type: jobType, status: 'active', progress: 0, input: {}, attempts: 0, createdAt: 1 })
		// The user's file arrives while the job is still running. It stays where it was put and
		// the node counts as completed, so the result gets a new node of the same type.
		await fillNode('made', async () => (node) => ({ data: { ...settledData(node), ...mine } }))
		await finish('job', 'arrived')
		expect(useCanvas.getState().nodes).toMatchObject([
			{ data: { ...mine, status: 'completed' } },
			{ type, data: { [shown]: urls('arrived')[0] } },
		])
		expect(dataOf('made')).not.toHaveProperty('jobId')
	},
)

test('each song becomes a sound beside its node, which speaks with another model', async () => {
	setNodes([{ ...node('songs', 'gen_music', { prompt: 'lo-fi' }), description: 'Music: lo-fi' }])
	for (const name of ['first', 'second']) {
		await startRun('songs')
		await finish(lastJob(), name)
	}
	const [, first, second] = useCanvas.getState().nodes
	expect([first, second]).toMatchObject([
		{ data: { audioUrl: urls('first')[0] } },
		{ data: { audioUrl: urls('second')[0] } },
	])
	// The sound takes over the description but not model `m`, since that makes music and a sound
	// node generates speech. The music node itself does keep the model.
	expect(first).toMatchObject({
		type: 'audio',
		name: 'Song',
		description: 'Music: lo-fi',
		data: expect.not.objectContaining({ model: 'm' }),
	})
	expect(dataOf('songs')).toMatchObject({ model: 'm', status: 'completed' })
})

test('a song that arrives after another edit outlives undo, further edits and redo', async () => {
	setNodes([node('songs', 'gen_music', { prompt: 'lo-fi' }), node('picture', 'image')])
	setEdges([])
	restartHistory()
	await startRun('songs')
	const moveTo = (x: number) => {
		moveNode('picture', x, 0)
		recordStep()
	}
	// Three values tell the whole state: where the picture stands, which file the last node plays,
	// and how many wires there are. The song's node and its wire must come and stay together.
	const shown = () => {
		const { nodes, edges } = useCanvas.getState()
		return [nodes.find(({ id }) => id === 'picture')?.x, nodes.at(-1)?.data?.audioUrl, edges.length]
	}
	const [song] = urls('song')
	moveTo(500)
	await finish(lastJob(), 'song')
	expect(shown()).toEqual([500, song, 1])
	undo()
	expect(shown()).toEqual([0, song, 1])
	// A new move after an `undo` starts another branch of the history. The song has to be in the
	// steps of that branch too, or `undo` and `redo` would drop it.
	moveTo(700)
	undo()
	redo()
	expect(shown()).toEqual([700, song, 1])
})

test('a film is asked for in the lengths of who makes it, though nobody has looked at that yet', async () => {
	const site = { id: 'site', type: 'doubao-web', models: [] as object[] } as ProviderView
	pages.answer({ providers: { list: () => [site], tasks: () => ({}) } })
	setNodes([node('film', 'video', { genModelKey: 'site::seedance-2.0', durationSec: 5 })])
	await startRun('film', 'rain')
	// The node asks for 5 seconds, but this provider gets 10. The order therefore has to load the
	// providers first, as nothing on the page has done so yet.
	expect(asked.at(-1)).toMatchObject({ durationSec: 10 })
})

test('who is switched off decides nothing of the next film, and people hear beforehand that nobody else makes it', async () => {
	const site = { id: 'site', type: 'doubao-web', enabled: false, models: [] as object[] } as ProviderView
	pages.answer({ providers: { list: () => [site], tasks: () => ({}) } })
	setNodes([node('film', 'video', { genModelKey: 'site::seedance-2.0', durationSec: 5 })])
	refusal = 'It is switched off'
	await expect(startRun('film', 'rain')).rejects.toThrow(refusal)
	refusal = undefined
	await startRun('film', 'rain')
	// The provider is the same as in the test before, except that it is switched off. Its lengths
	// no longer apply and the 5 seconds stay.
	expect(asked).toMatchObject([{ durationSec: 5 }])

	// The film is paid for, and can be fetched even if the provider is switched off.
	await change(lastJob(), { status: 'failed', error: 'The download broke off', firstSubmitAt: 1 })
	refusal = 'It is switched off'
	await retryRun('film')
	// The retry itself is refused here too, because `order` throws as well. The test only shows
	// that the switched-off provider doesn't keep the page from asking for it.
	expect(pages.asked).toContain('jobs.retry')
})

test('a film that broke off is fetched by a retry, though another vendor with other lengths serves by now', async () => {
	const site = { id: 'site', type: 'doubao-web', models: [] as object[] } as ProviderView
	pages.answer({
		providers: { list: () => [site], tasks: () => ({}) },
		routes: { resolve: () => ({ providerId: 'site', modelId: 'seedance-2.0' }) },
	})
	setNodes([node('film', 'video', { durationSec: 5 })])
	await startRun('film', 'rain')
	const input = { prompt: 'rain' }
	await change(lastJob(), { status: 'failed', error: 'It broke off', firstSubmitAt: 1, providerId: 'site', input })
	// From here on the route leads to a provider with other lengths, so an order made now would
	// differ from the first one. That difference doesn't come from the user and must not lead to a
	// second paid job.
	pages.answer({ routes: { resolve: () => ({ providerId: 'p', modelId: 'm' }) } })
	await retryRun('film')
	expect([asked.length, jobs.size]).toEqual([1, 1])

	// The retry has replaced the record, so the failure must be described in full again. This time
	// the user's prompt has changed, and the retry becomes a second job.
	await change(lastJob(), { status: 'failed', error: 'It broke off', firstSubmitAt: 1, providerId: 'site', input })
	setNodes((nodes) => nodes.map((one) => ({ ...one, data: { ...one.data, prompt: 'snow' } })))
	await retryRun('film')
	expect([asked.length, jobs.size]).toEqual([2, 2])
})

test('a retry tells what it would cost, unless it fetches a paid film', async () => {
	const price = { priced: true, modelId: 'm', costUsd: 1.15, unit: 'second', asOf: '2026-12' } as const
	let isLost = false
	const dearer = { ...price, costUsd: 3 }
	// `estimateRetry` answers nothing as long as the paid film can still be fetched, and a price
	// once it is lost.
	pages.answer({ jobs: { estimateCost: () => price, estimateRetry: () => (isLost ? dearer : undefined) } })
	await startRun('film', 'rain')
	await failLast('Too dark')
	expect(await quoteRetry('film')).toEqual(price)
	// Now the job has reached the vendor and holds the same request as the node, so a retry only
	// fetches and the quote is `null`. Before this change it was an ordinary order with its price.
	await change(lastJob(), { firstSubmitAt: 1, providerId: 'p', input: { ...asked.at(-1) } })
	expect(await quoteRetry('film')).toBeNull()
	isLost = true
	expect(await quoteRetry('film')).toEqual(dearer)
	updateNode('film', { data: { ...dataOf('film'), prompt: 'snow' } })
	// Another prompt means another job, so the ordinary price applies, whatever has become of the
	// old film.
	expect(await quoteRetry('film')).toEqual(price)
	expect(asked).toHaveLength(1)
})

test('a film that broke off is fetched by a retry, though it would be ordered in another shape by now', async () => {
	setNodes((nodes) => [...nodes, node('photo', 'image', { imageUrl: urls('photo')[0] })])
	setEdges([{ id: 'wire', sourceId: 'photo', targetId: 'film' } as CanvasEdge])
	await startRun('film', 'rain')
	const brokenOff = { status: 'failed', firstSubmitAt: 1, providerId: 'p', input: { ...asked.at(-1) } } as const
	await change(lastJob(), brokenOff)
	// Turning the photo from 180 by 320 to 320 by 180 changes the ratio that would be derived for
	// the film. Nobody chose that ratio, so the same job goes on. The `chosenRatio` further down
	// is the user's own choice and asks for a new film.
	updateNode('photo', { width: 320, height: 180 })
	await retryRun('film')
	expect([asked.length, jobs.size]).toEqual([1, 1])

	await change(lastJob(), brokenOff)
	updateNode('film', { data: { ...dataOf('film'), aspectRatio: '1:1', chosenRatio: '1:1' } })
	await retryRun('film')
	expect(asked).toMatchObject([{ ratio: '9:16' }, { ratio: '1:1' }])
})

test('a vendor that has no room yet is no failure, and a model that is gone gives its place to the next', async () => {
	await startRun('picture', 'a cat')
	// The job is back in the queue with an error text. The node stays `active`, and `useRunDelay`
	// gives the text as the reason for the delay.
	await change(lastJob(), { status: 'queued', error: 'Too many requests' })
	expect(dataOf('picture')?.status).toBe('active')
	expect(renderHook(() => useRunDelay('picture')).result.current).toBe('Too many requests')

	await failLast(reasonText('modelGone', { provider: 'P', model: 'old', successor: 'new' }))
	putInSuccessor('picture', successorIn(dataOf('picture')?.error, nodeById('picture')!, {})!)
	await retryRun('picture')
	expect(asked).toMatchObject([{}, { model: 'new' }])
})

test('a node that can’t show a picture gets it as a new node beside it', async () => {
	await startRun('step', 'a plan')
	await finish(lastJob(), 'plan')
	// Compares the whole data: neither `jobId` nor `status` may be left in a node that passed its
	// result on.
	expect(dataOf('step')).toEqual({ aspectRatio: '1:1', prompt: 'a plan' })
	expect(useCanvas.getState().nodes.at(-1)).toMatchObject({ type: 'image', data: { imageUrl: urls('plan')[0] } })
})

test('a deleted node stays deleted', async () => {
	await startRun('picture')
	deleteNode('picture')
	await finish(lastJob(), 'a')
	expect(dataOf('picture')).toBeUndefined()
})

test('failures end a run with their reason, and a refusal leaves the node with what it had', async () => {
	await startRun('film')
	await failLast('No credit')
	expect(dataOf('film')).toMatchObject({ status: 'failed', error: 'No credit' })

	refusal = 'No provider'
	// The two ways to start differ when they are refused. A retry resolves and leaves the reason
	// in the node beside the old film, while `startRun` rejects and restores the nodes.
	await retryRun('film')
	expect(dataOf('film')).toMatchObject({ status: 'failed', error: 'No provider', videoUrl: urls('old')[0] })
	const before = useCanvas.getState().nodes
	await expect(startRun('picture', 'a cat')).rejects.toThrow('No provider')
	expect(useCanvas.getState().nodes).toEqual(before)

	refusal = undefined
	await startRun('step')
	await failLast('Refused')
	expect(useWorkspace.getState().toast?.message).toBe('Refused')
})

test('a failed job is tried again, as its vendor may have the film; another request is another job', async () => {
	await startRun('film', 'rain')
	const first = lastJob()
	await failLast('No network')
	enqueueMs = 5000
	const retried = Promise.all([retryRun('film'), retryRun('film')])
	await vi.advanceTimersByTimeAsync(3000)
	// After 3 of the 5 seconds the order is still being sent, so the node is `queued`, but it
	// already carries the id of the failed job.
	expect(dataOf('film')).toMatchObject({ status: 'queued', jobId: first })
	await vi.advanceTimersByTimeAsync(3000)
	await retried
	enqueueMs = 0
	expect(dataOf('film')).toMatchObject({ status: 'active', jobId: first })
	expect(dataOf('film')).not.toHaveProperty('error')
	expect(jobs.size).toBe(1)

	await failLast('No network')
	setNodes((nodes) => nodes.map((one) => ({ ...one, data: { ...one.data, durationSec: 8 } })))
	await retryRun('film')
	expect(jobs.size).toBe(2)
	await failLast('No network')
	// The main process no longer knows the failed job, so there is nothing to continue and the
	// retry has to order a new one.
	jobs.clear()
	await retryRun('film')
	expect(dataOf('film')).toMatchObject({ status: 'active', jobId: lastJob() })
	await finish(lastJob(), 'new')
	for (const key of ['jobId', 'failedJobId', 'requestMark']) expect(dataOf('film')).not.toHaveProperty(key)
})

test('why an order was refused stands in its node, also when another canvas was opened meanwhile', async () => {
	useWorkspace.setState({ isOpen: true, canvasId: 'one' })
	let refuse = () => {}
	pages.answer({ jobs: { enqueue: () => new Promise((_, reject) => (refuse = () => reject(new Error('No credit')))) } })
	const sending = expect(startRun('film', 'rain')).rejects.toThrow('No credit')
	// Gives the order time to reach `enqueue`. Only then does `refuse` reject it, and only then
	// does the copy of the nodes below hold the job's id, by which `orderInNode` recognises its
	// node.
	await vi.advanceTimersByTimeAsync(10)
	let stored: Pick<CanvasNode, 'data'>[] = useCanvas.getState().nodes
	pages.answer({
		canvas: {
			load: () => ({ nodes: stored as CanvasNode[], edges: [], layers: [] }),
			save: ({ nodes }) => {
				stored = nodes as CanvasNode[]
				return { success: true }
			},
		},
	})
	// Imitates the opening of another canvas. The film is no longer on the board, so the reason
	// has to be written into the stored canvas.
	useWorkspace.setState({ canvasId: 'two' })
	setNodes([])
	refuse()
	await sending
	expect(stored[1]?.data).toMatchObject({ status: 'failed', error: 'No credit', videoUrl: urls('old')[0] })
	// `beforeEach` doesn't reset the workspace, so this would carry over into the next tests.
	useWorkspace.setState({ isOpen: false, canvasId: undefined })
})

test('a job that is tried again in the records ends in its node, also when its canvas was closed then', async () => {
	const stopFollowing = followRetries()
	const tryElsewhere = (id: string) => {
		jobs.set(id, { ...jobs.get(id)!, status: 'active' })
		pages.publish('jobs.events', [{ jobId: id, phase: 'making' }])
	}
	await startRun('picture', 'a cat')
	await failLast('No network')
	expect(dataOf('picture')?.status).toBe('failed')
	// This key begins with the one that `followRetries` passes to `askAgain`. The cached price
	// must be marked as outdated after the retry, since that may have changed what the next one
	// costs.
	const price = ['jobs', 'estimateCost', 'ofRetry', 'picture']
	mainQueryClient.setQueryData(price, 1)
	tryElsewhere(lastJob())
	await vi.advanceTimersByTimeAsync(10)
	expect(dataOf('picture')).toMatchObject({ status: 'active', jobId: lastJob() })
	expect(mainQueryClient.getQueryState(price)?.isInvalidated).toBe(true)
	await failLast('No network')

	const left = useCanvas.getState().nodes
	// With the board empty, `followRetries` hears of the retry but finds no node for it. It
	// forgets the job's id all the same. When the nodes return they still say `failed`, so it asks
	// for the job again, finds it completed, and has the node follow it to its result.
	setNodes([])
	tryElsewhere(lastJob())
	await finish(lastJob(), 'late')
	setNodes(left)
	await vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
	expect(dataOf('picture')).toMatchObject({ status: 'completed', imageUrl: urls('late')[0] })
	stopFollowing()
})

test.each(['works', 'fails'])('a node is saved with its job before that is ordered: the save %s', async (outcome) => {
	vi.spyOn(console, 'error').mockReturnValue()
	const saved: CanvasNode[] = []
	pages.answer({
		canvas: {
			load: () => ({ nodes: useCanvas.getState().nodes, edges: [], layers: useCanvas.getState().layers }),
			saveChanges: ({ nodes }) => {
				// The nodes are noted before the save fails, so both cases can check what was to
				// be stored.
				saved.push(...nodes.set)
				if (outcome === 'fails') throw new Error('The disk is full')
				return { success: true }
			},
		},
	})
	const life = startDocumentLife()
	await life.openCanvas('c')
	await startRun('picture', 'a cat')
	// The order of the names matters: the save comes first. A failed save doesn't hold the order
	// back.
	expect(pages.asked.filter((name) => /save|enqueue/.test(name))).toEqual(['canvas.saveChanges', 'jobs.enqueue'])
	expect(saved[0]?.data).toMatchObject({ status: 'queued', jobId: lastJob(), prompt: 'a cat' })
	life.end()
})

test('a composition that ended while another canvas was open is there when its own is opened again', async () => {
	setNodes([node('grid', 'ngrid_image')])
	enqueueMs = 5000
	const composing = runJobInNode('grid', (_node, _board, jobId) =>
		ipcClient.gen.ngridImage.invoke({ jobId, nodeId: 'grid' }),
	)
	// Taken right after the call, without waiting. The node must therefore carry its job's id by
	// then, or the reopened board couldn't find the result.
	const left = useCanvas.getState().nodes
	setNodes([])
	await vi.advanceTimersByTimeAsync(5000)
	await composing
	// Has only `assetUrl` and no list, so `resultOf` has to make a list of one from it.
	const result = { assetUrl: urls('grid')[0] }
	setNodes(left)
	await change(lastJob(), { type: 'image_gen', status: 'completed', result })
	expect(dataOf('grid')).toEqual({})
	expect(useCanvas.getState().nodes.slice(1)).toMatchObject([{ type: 'image', data: { imageUrl: urls('grid')[0] } }])
})

test('a composition that has failed is taken up again when somebody tries its job again', async () => {
	setNodes([node('grid', 'ngrid_image')])
	const stopFollowing = followRetries()
	await runJobInNode('grid', async (_node, _board, jobId) => {
		// The job exists before the error is thrown. So this is a failed job and not a refused
		// order, and its id must stay in the node for the later retry.
		await order(jobId, { nodeId: 'grid' })
		jobs.set(jobId, { ...jobs.get(jobId)!, status: 'failed', error: 'No network' })
		// The caller gets the error before the page does.
		throw new Error('No network')
	})
	await vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
	expect(dataOf('grid')).toMatchObject({ status: 'failed', error: 'No network' })
	jobs.set(lastJob(), { ...jobs.get(lastJob())!, status: 'active' })
	pages.publish('jobs.events', [{ jobId: lastJob(), phase: 'making' }])
	await finish(lastJob(), 'late')
	expect(useCanvas.getState().nodes.at(-1)).toMatchObject({ type: 'image', data: { imageUrl: urls('late')[0] } })
	stopFollowing()
})

test('a film that is joined again comes before the last one in its node, as long as that shows it; copies have their own', async () => {
	const join = async (nodeId: string, name: string) => {
		await runJobInNode(nodeId, (_node, _board, jobId) => order(jobId, { type: 'grid_merge', nodeId }))
		await change(lastJob(), { status: 'completed', result: { assetUrl: urls(name)[0], mediaType: 'video' } })
	}
	// One entry for each film node: its list of results, or the single address if it has no list.
	const films = () =>
		useCanvas
			.getState()
			.nodes.flatMap(({ type, data }) => (type === 'video' ? [data?.assetUrls ?? data?.videoUrl] : []))
	setNodes([node('join', 'video_composite')])
	await join('join', 'a')
	await join('join', 'b')
	// One entry with two results, so the second film went into the node of the first.
	expect(films()).toEqual([urls('b', 'a')])

	setSelectedNodeIds(useCanvas.getState().nodes.map(({ id }) => id))
	duplicateSelection()
	const copy = useCanvas.getState().nodes.findLast(({ type }) => type === 'video_composite')!
	// The copied film node already holds `b` and `a`, so `c` goes in front of them there, while
	// the original stays as it was.
	await join(copy.id, 'c')
	expect(films()).toEqual([urls('b', 'a'), urls('c', 'b', 'a')])

	// Both film nodes now show the user's own file instead of what was joined. The next result
	// must not go into either, so it gets a third node.
	setNodes((nodes) => nodes.map((one) => (one.type === 'video' ? { ...one, data: { videoUrl: urls('own')[0] } } : one)))
	await join('join', 'd')
	expect(films()).toEqual([...urls('own', 'own'), urls('d')])
})

test('a board opened again goes on where it was left', async () => {
	await order('known', { nodeId: 'a' })
	await order('other', { nodeId: 'b' })
	// Four states that a saved board can be in: a job that is still known, an order without any
	// id, a job that nobody knows any more, and a node that is done. The last one also names an
	// unknown job, but its status protects it from being marked as failed.
	setNodes([
		node('a', 'image', { status: 'queued', jobId: 'known' }),
		node('b', 'image', { status: 'queued' }),
		node('c', 'image', { status: 'active', jobId: 'forgotten' }),
		node('d', 'image', { status: 'completed', jobId: 'forgotten', imageUrl: 'x' }),
	])
	await vi.advanceTimersByTimeAsync(10)
	expect(['b', 'c', 'd'].map((id) => dataOf(id)?.status)).toEqual(['failed', 'failed', 'completed'])
	await finish('known', 'a')
	expect(dataOf('a')?.imageUrl).toBe(urls('a')[0])
})

test('a failed lip sync is tried again as such, though the node makes something else', async () => {
	const run = async ({ jobId = '', nodeId }: { jobId?: string; nodeId?: string }) => ({
		...(await order(jobId, { type: 'lipsync_gen', nodeId })),
		reused: false,
	})
	pages.answer({ gen: { lipsync: { run } } })
	// The node's own generations are 3D models. The retry must go by the failed job, so one job of
	// type `lipsync_gen` is expected and no second one.
	setNodes([node('head', 'model3d')])
	await orderLipsync('head', { refMedia: 'face.png', audio: 'words.mp3' })
	await failLast('busy')
	await retryRun('head')
	expect([...jobs.values()]).toMatchObject([{ type: 'lipsync_gen', status: 'active' }])
	expect(dataOf('head')).toMatchObject({ status: 'active', jobId: lastJob() })
	// The result is a film, which a 3D node can't show. It gets a video node of its own.
	await change(lastJob(), { status: 'completed', result: { assetUrls: urls('film'), mimeType: 'video/mp4' } })
	expect(useCanvas.getState().nodes).toMatchObject([
		{ id: 'head' },
		{ type: 'video', data: { videoUrl: urls('film')[0] } },
	])
})
