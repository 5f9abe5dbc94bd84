/*
 * Runs the engine from `createJobEngine` against a fake vendor, a fake clock and a `JobStore` in
 * memory. A test usually prepares what the vendor will answer, enqueues a job, lets time go by
 * with `pass`, and then reads the stored record or counts the calls to the vendor. The answers
 * have to be set before the `pass` that reaches them, because that call runs the timers which lead
 * to a poll. State lives in what `newEngine` returns, so tests don't affect each other. Two
 * engines that are given the same store play two runs of the app.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import {
	type AdapterCallOptions,
	type AsyncMediaAdapter,
	type MediaResult,
	MissingVendorError,
	PartlyRefusedError,
	type PollResult,
	TemporaryError,
	VendorRefusal,
} from '#ai'
import { Failure, type JobRecord, jobPhase, type ModelRef, pendingAssetUrl, reason } from '#shared'
import { assetsDir } from '../../core/paths'
import { assetUrlOf, StoredAsset } from '../assets/storeAsset'
import type { RefusedModel } from '../providers/findServing'
import type { FilmConverter } from './convertFetched'
import { createJobEngine } from './createJobEngine'
import { JobStore } from './jobStore'
import { planNextPoll } from './planNextPoll'
import { toShotResult } from './shotResult'
import type { SuccessorNews } from './stepTools'
import type { StoryboardDesk } from './storyboardDesk'

/**
 * The clock of the tests, the delays of the engine and `retryAfterMs` all count in milliseconds.
 */
const SECOND = 1000
const MINUTE = 60 * SECOND

/** Makes an engine whose clock and vendor are controlled by the test. */
function newEngine({ store = new JobStore(':memory:'), startsAt = 1_000_000, mayVendorsCome = true } = {}) {
	// Starts well above zero, so that a record can have a `firstSubmitAt` in the past. For
	// example, 999_000 is one second before the start.
	let time = startsAt
	// Holds when a callback is due as a point in time, not as a delay. `pass` can therefore
	// compare timers that were set at different moments.
	const timers = new Set<{ at: number; callback(): void }>()
	// By default an order is taken at once and then runs for ever, because `poll` keeps saying
	// `running`. A test that wants a job to end has to give `poll` another answer.
	const backend = {
		submit: vi.fn<AsyncMediaAdapter<unknown>['submit']>(async () => ({ vendorTaskId: 'task-1' })),
		poll: vi.fn<AsyncMediaAdapter<unknown>['poll']>(async () => ({ status: 'running' })),
		fetchResult: vi.fn(async (): Promise<MediaResult> => ({ bytes: Buffer.from('one'), mimeType: 'video/mp4' })),
	}
	// A provider or model named in the input wins over the default. This shows whether the engine
	// passes on the maker that it has stored: without one, the job would be routed afresh.
	const makerOf = (input: Record<string, unknown>) => ({
		providerId: String(input.providerId ?? 'routed'),
		modelId: String(input.model ?? 'minimax-Hailuo-02'),
	})
	// Serves both `video_gen` and `image_gen`. Other types, such as `grid_merge`, have no
	// processor here. A maker that is passed as `agreed` takes precedence over what the input
	// says.
	const processor = {
		resolve: vi.fn(async (input: Record<string, unknown>, _refused?: RefusedModel[], agreed?: ModelRef) => ({
			backend,
			...(agreed ?? makerOf(input)),
		})),
		findMaker: vi.fn(async (input: Record<string, unknown>) => makerOf(input)),
		// The request is the input itself, so tests can read `prompt`, `count` or `model` straight
		// from the calls of `submit`.
		buildReq: async (input: Record<string, unknown>) => input,
	}
	const announceNeedsLogin = vi.fn()
	const replaceModel = vi.fn(async (_news: SuccessorNews) => {})
	// Uses the content of a file as its id and in its path, and writes nothing to the disk.
	// `fileIds: ['one']` in a result thus proves that the bytes `one` were stored.
	const storeAsset = vi.fn(
		async (bytes: Uint8Array, mimeType: string) => new StoredAsset(String(bytes), `/assets/${bytes}`, mimeType, bytes),
	)
	// `undefined` stands for no conversion: the film stays as it came.
	const convertFilm = vi.fn<FilmConverter>(async () => undefined)
	// By default each order for a storyboard is still wanted, and its input is unchanged when it
	// is looked at again. Tests replace single answers to play a storyboard that was edited in the
	// meantime.
	const desk = {
		whyUnwanted: vi.fn<StoryboardDesk['whyUnwanted']>(),
		frameOf: async () => undefined,
		upToDate: vi.fn<StoryboardDesk['upToDate']>(async (_type, input) => input),
		asOfNow: vi.fn<StoryboardDesk['asOfNow']>(async (input) => input),
		writeText: vi.fn(async () => ''),
	}
	const hasPlace = vi.fn(async (_nodeId: string) => true)
	// A mock and not a plain value, because one test changes the answer in the middle of an order.
	const isPluginAwaited = vi.fn(async () => mayVendorsCome)
	const engine = createJobEngine({
		store,
		processors: new Map(['video_gen', 'image_gen'].map((type) => [type, processor])),
		storeAsset,
		convertFilm,
		hasPlace,
		// The engine gets its time and its timers from here, so twenty minutes pass in a test
		// without waiting.
		now: () => time,
		schedule: (callback, delayMs) => {
			const timer = { at: time + delayMs, callback }
			timers.add(timer)
			return timer
		},
		// Finds the timer by identity, so `schedule` has to return the same object that it put
		// into the set.
		cancelSchedule: (timer) => timers.delete(timer),
		announceNeedsLogin,
		replaceModel,
		// A quarter of a dollar for each file. A job with three files costs 0.75.
		costOfMade: async (_job, files) => files * 0.25,
		storyboardDesk: () => desk,
		mayVendorsCome: isPluginAwaited,
	})
	const settled = vi.fn<(job: JobRecord) => void>()
	engine.onSettled(settled)

	// Moves the clock on by `ms` and runs what falls due, earliest first. The timers are read anew
	// in each round, so one that a callback sets is also run if it is due before the end.
	// `pass(0)` runs what needs no waiting.
	const pass = async (ms: number) => {
		const end = time + ms
		for (;;) {
			// Lets pending promises go on before the next timer is looked for. Without this, work
			// that still awaits the store would not have set its timer yet, and the clock would
			// jump past it.
			for (let turn = 0; turn < 5; turn++) await new Promise(setImmediate)
			// A timer that is due exactly at the end still runs. That is why `pass(10 * SECOND)`
			// includes a poll that is set for ten seconds.
			const [next] = [...timers].filter(({ at }) => at <= end).sort((a, b) => a.at - b.at)
			if (!next) break
			timers.delete(next)
			// The clock stands at the due time while the callback runs, so delays that it sets
			// count from there and not from the end of the pass.
			time = next.at
			next.callback()
		}
		time = end
	}
	const enqueue = async (input = {}) =>
		(await engine.enqueue({ type: 'video_gen', input: { prompt: 'A', ...input } })).jobId
	return {
		engine,
		store,
		backend,
		processor,
		desk,
		storeAsset,
		convertFilm,
		settled,
		announceNeedsLogin,
		replaceModel,
		isPluginAwaited,
		hasPlace,
		pass,
		enqueue,
	}
}

/**
 * The type is `video/mp4` whatever the text is. A test can thus send a web page that claims to be
 * a film.
 */
const resultOf = (text: string): MediaResult => ({ bytes: Buffer.from(text), mimeType: 'video/mp4' })

/**
 * A record that goes straight into the store, as an earlier run of the app would have left it.
 * Without other fields it is active but has no `vendorTaskId`, so it is not known whether the
 * vendor took the order.
 */
const job = (fields: Partial<JobRecord>): JobRecord => ({
	id: 'left',
	type: 'video_gen',
	status: 'active',
	progress: 5,
	input: { prompt: 'A' },
	attempts: 0,
	createdAt: 1,
	...fields,
})

test('what people have to do for a job stands there until it is done; an outage goes with the next answer', async () => {
	const { store, backend, pass, enqueue } = newEngine()
	// Keeps the callback that the engine hands to `submit`, so that the test can call it later,
	// while the vendor is already at work.
	let hold: AdapterCallOptions['hold']
	backend.submit.mockImplementationOnce(async (_request, options) => {
		hold = options?.hold
		return { vendorTaskId: 'task-1' }
	})
	const id = await enqueue()
	await pass(SECOND)
	const errorAfter = async (ms: number) => {
		await pass(ms)
		return (await store.get(id))?.error
	}
	const message = 'Network error: fetch failed'
	backend.poll.mockResolvedValueOnce({ status: 'transient_error', message })
	// The first poll comes after ten seconds and brings the outage. The polls of the next minute
	// say `running` again, which clears the message.
	expect([await errorAfter(10 * SECOND), await errorAfter(MINUTE)]).toEqual([message, undefined])
	await hold?.('Close the window')
	// The polls of this minute say `running` too, but they don't clear a message that was set
	// through `hold`.
	expect(await errorAfter(MINUTE)).toBe('Close the window')
})

test('work of this process that has ended is not waited for any longer', async () => {
	const { store, backend, pass, enqueue } = newEngine()
	let end = () => {}
	const ended = new Promise<void>((resolve) => {
		end = resolve
	})
	backend.submit.mockResolvedValueOnce({ vendorTaskId: 'task-1', ended })
	backend.poll.mockResolvedValueOnce({ status: 'succeeded' })
	const id = await enqueue()
	await pass(2 * SECOND)
	// After two seconds the first poll is not due yet, so the job is active although the vendor
	// would already report success.
	expect(await store.get(id)).toMatchObject({ status: 'active' })
	end()
	// The clock stands still here. The job can only complete because the end of the work itself
	// leads to a poll, ahead of the scheduled one.
	await pass(0)
	expect(await store.get(id)).toMatchObject({ status: 'completed' })
})

test('a job whose vendor takes one order at a time stays queued until then, and nobody pays when it was cancelled', async () => {
	const { engine, store, backend, pass, enqueue } = newEngine()
	const turns: (() => void)[] = []
	const ordered = vi.fn()
	Object.assign(backend, { waitsItsTurn: true })
	// An adapter with `waitsItsTurn` awaits `begin` when its turn comes, before it orders. For a
	// cancelled job it does not get past `begin`, so `ordered` is not reached and nothing is paid
	// for.
	backend.submit.mockImplementation(async (_request, options) => {
		await new Promise<void>((start) => turns.push(start))
		await options!.begin!()
		ordered()
		return { vendorTaskId: 'task-1' }
	})
	const [first, second] = [await enqueue(), await enqueue()]
	// Longer than the twenty minutes after which a running job times out. Time spent in the line
	// must not count towards that limit.
	await pass(30 * MINUTE)
	expect(await store.get(first)).toMatchObject({ status: 'queued' })
	await engine.cancel(second)
	for (const start of turns) start()
	await pass(SECOND)
	expect(await store.get(first)).toMatchObject({ status: 'active', vendorTaskId: 'task-1' })
	expect(await store.get(second)).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
	expect(ordered).toHaveBeenCalledTimes(1)
})

test('a job that was cancelled before it was there is never ordered', async () => {
	const { engine, store, backend, settled, pass } = newEngine()
	// The cancellation is remembered for an id that has no record yet. The order that follows
	// still creates the record, which ends as failed and is announced once, so a caller that waits
	// for it gets an answer.
	await engine.cancel('early')
	await engine.enqueue({ jobId: 'early', type: 'video_gen', input: { prompt: 'A' } })
	await pass(SECOND)
	expect(backend.submit).not.toHaveBeenCalled()
	expect(await store.get('early')).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
	expect(settled).toHaveBeenCalledTimes(1)
})

test('an app that is about to end waits for what would be lost, and orders nothing more until it is to stay', async () => {
	const { engine, store, backend, pass, enqueue } = newEngine()
	let [finishPicture, confirmFilm] = [() => {}, () => {}]
	// Three kinds of order: the film is at risk until the vendor confirms it, the picture is made
	// in this process and is at risk until `ended`, and any other is at the vendor from the start.
	backend.submit.mockImplementation(async (request) => {
		const { prompt } = request as { prompt: string }
		if (prompt === 'film') await new Promise<void>((resolve) => (confirmFilm = resolve))
		if (prompt !== 'picture') return { vendorTaskId: prompt }
		return { vendorTaskId: prompt, ended: new Promise<void>((resolve) => (finishPicture = resolve)) }
	})
	const [picture, film] = [await enqueue({ prompt: 'picture' }), await enqueue({ prompt: 'film' })]
	await pass(SECOND)
	const stays = new AbortController()
	const finished = vi.fn()
	// Aborting the signal tells the engine that the app stays after all. Until then new orders
	// remain queued.
	void engine.finish(stays.signal).then(finished)
	const later = await enqueue({ prompt: 'later' })
	confirmFilm()
	await pass(11 * SECOND)
	expect(await store.get(film)).toMatchObject({ status: 'active', vendorTaskId: 'film' })
	// The film has its `vendorTaskId` by now, so a later run could ask for it. The picture would
	// be lost, and it alone still holds up the end.
	expect(finished).not.toHaveBeenCalled()
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	finishPicture()
	await pass(SECOND)
	expect(await store.get(picture)).toMatchObject({ status: 'completed' })
	expect(finished).toHaveBeenCalled()
	expect(await store.get(later)).toMatchObject({ status: 'queued' })

	backend.poll.mockResolvedValue({ status: 'running' })
	stays.abort()
	await pass(SECOND)
	expect(await store.get(later)).toMatchObject({ status: 'active' })
	await enqueue({ prompt: 'picture' })
	await pass(SECOND)
	void engine.finish(new AbortController().signal).then(finished)
	// This picture never ends. The engine is still waiting after 59 seconds and has given up by
	// 61, so work that hangs can delay the end of the app by about a minute and no longer.
	await pass(59 * SECOND)
	expect(finished).toHaveBeenCalledTimes(1)
	await pass(2 * SECOND)
	expect(finished).toHaveBeenCalledTimes(2)
})

test('work that ends while its vendor is being asked is asked for and stored once', async () => {
	const { backend, settled, pass, enqueue } = newEngine()
	let end = () => {}
	backend.submit.mockResolvedValueOnce({ vendorTaskId: 'task-1', ended: new Promise((resolve) => (end = resolve)) })
	let answer = (_: PollResult) => {}
	// This poll stays open while `end` is called. The end of the work would normally lead to a
	// poll at once, but a second one beside the first could fetch and store the result twice.
	backend.poll.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	await enqueue()
	await pass(10 * SECOND)
	end()
	await pass(0)
	answer({ status: 'succeeded' })
	await pass(MINUTE)
	expect(backend.poll).toHaveBeenCalledTimes(1)
	expect(backend.fetchResult).toHaveBeenCalledTimes(1)
	expect(settled).toHaveBeenCalledTimes(1)
})

test('a job is submitted once, polled at widening intervals, and ends with its files and its price', async () => {
	const { store, backend, settled, pass, enqueue } = newEngine()
	const skills = { skills: ['lighting'], skillOptions: { lighting: { source: 'rim' } } }
	const id = await enqueue({ ...skills, styleLine: 'Style: foggy windows.', durationSec: 10 })
	const { input } = (await store.get(id))!
	expect(input).toMatchObject({ appliedSkills: ['lighting'], prompt: expect.stringMatching(/rim light/) })
	// Splitting at `foggy` gives exactly two parts, so the style line is in the prompt once, at
	// its end and directly below the typed text. The words of the skill therefore stand before
	// that text.
	expect(String(input.prompt).split('foggy')).toEqual([expect.stringMatching(/A\nStyle: $/), ' windows.'])

	await pass(0)
	expect(await store.get(id)).toMatchObject({
		status: 'active',
		progress: 5,
		vendorTaskId: 'task-1',
		providerId: 'routed',
	})
	// The first poll comes after 10 seconds, the second 15 seconds later and the third after
	// another 20. The two passes of 14 seconds and 1 second check the middle interval to the
	// second.
	await pass(10 * SECOND)
	expect(await store.get(id)).toMatchObject({ progress: 10, pollCount: 1 })
	backend.poll.mockResolvedValueOnce({ status: 'running', progress: 99 })
	await pass(14 * SECOND)
	expect(backend.poll).toHaveBeenCalledTimes(1)
	await pass(SECOND)
	// The vendor said 99, but progress is held at 95 while the job runs. 100 is kept for a job
	// whose files are stored.
	expect(await store.get(id)).toMatchObject({ progress: 95, pollCount: 2 })

	const more = ['two', 'three'].map((text) => ({ bytes: Buffer.from(text), mimeType: 'image/png' }))
	backend.poll.mockResolvedValueOnce({ status: 'succeeded' })
	backend.fetchResult.mockResolvedValueOnce({ bytes: Buffer.from('one'), mimeType: 'video/mp4', more })
	await pass(20 * SECOND)
	const done = await store.get(id)
	// Three files at 0.25 each make 0.75. The first file and those in `more` are counted alike.
	expect(done).toMatchObject({ status: 'completed', progress: 100, pollCount: 3, costUsd: 0.75 })
	expect(done?.result).toEqual({
		fileIds: ['one', 'two', 'three'],
		assetUrls: expect.objectContaining({ length: 3 }),
		assetUrl: new StoredAsset('', '/assets/one', '', new Uint8Array()).assetUrl,
		path: '/assets/one',
		mimeType: 'video/mp4',
		modelId: 'minimax-Hailuo-02',
		providerId: 'routed',
	})
	expect(backend.submit).toHaveBeenCalledTimes(1)
	// The listener gets the same record that is in the store, and gets it once.
	expect(settled.mock.calls).toEqual([[done]])
})

/**
 * Has no message, so it counts as an odd answer and not as an outage. Rows that add a network
 * message show that the limit of three doesn't apply to those.
 */
const unanswered = { status: 'transient_error', consecutiveTransient: 3 } as const
test.each([
	['success, however late', { status: 'succeeded', elapsedMs: 25 * MINUTE, pollCount: 200 }, { kind: 'complete' }],
	['the vendor’s own words', { status: 'failed', message: 'No cats' }, { kind: 'fail', reason: 'No cats' }],
	['a failure without words', { status: 'failed' }, { kind: 'fail', reason: 'Vendor reported failure' }],
	['two odd answers', { ...unanswered, consecutiveTransient: 2 }, { kind: 'requeue', delayMs: 15_000 }],
	['three odd answers', unanswered, { kind: 'fail', reason: 'Aborted after 3 consecutive transient errors' }],
	[
		'a tunnel',
		{ ...unanswered, message: 'Network error: fetch failed', pollCount: 3 },
		{ kind: 'requeue', delayMs: 25_000 },
	],
	[
		'no network after a long sleep',
		{ status: 'transient_error', elapsedMs: 60 * MINUTE },
		{ kind: 'requeue', delayMs: 15_000 },
	],
	['a clock that was set on', { elapsedMs: 8 * 60 * MINUTE }, { kind: 'requeue', delayMs: 15_000 }],
	['20 minutes', { elapsedMs: 20 * MINUTE, pollCount: 40 }, { kind: 'fail', reason: 'Timed out after 20 min' }],
	['120 polls', { pollCount: 120 }, { kind: 'fail', reason: 'Exceeded 120 polls' }],
	['the fourth poll and later', { pollCount: 9 }, { kind: 'requeue', delayMs: 30_000 }],
] as const)('what follows from a poll: %s', (_, poll, decision) => {
	// Each row changes only what it names in a first poll that found the job running. In 'a clock
	// that was set on', eight hours have passed but `pollCount` is still 1, so the job goes on.
	// With 40 polls, 20 minutes are enough to end it. A success is taken before any limit is
	// looked at.
	const usual = { status: 'running', pollCount: 1, elapsedMs: 0, consecutiveTransient: 0 } as const
	expect(planNextPoll({ ...usual, ...poll })).toEqual(decision)
})

// The columns are the name, what the earlier run left, what becomes of it, and how many orders
// this run sends. A job that may have reached the vendor without an id is failed and not sent
// again, because it could be paid for twice.
test.each([
	['was waiting', { status: 'queued' }, { status: 'active', vendorTaskId: 'task-1' }, 1],
	['was waiting for nobody but its caller', { status: 'queued', origin: 'caller' }, { status: 'failed' }, 0],
	['was being submitted', {}, { status: 'failed', error: 'The app closed while this job was running' }, 0],
	['was at the vendor', { vendorTaskId: 'old', firstSubmitAt: 999_000 }, { status: 'completed' }, 0],
	['ran in the app', { type: 'grid_merge' }, { status: 'failed', error: expect.stringContaining('The app closed') }, 0],
] as const)('after a restart, a job that %s', async (_, left, outcome, submits) => {
	const { engine, store, backend, pass } = newEngine()
	await store.create(job(left))
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	let unlock = () => {}
	// Recovery has to wait for this promise. A minute passes first, and the record must still be
	// as it was left.
	const recovered = engine.recover(new Promise((resolve) => (unlock = resolve)))
	await pass(MINUTE)
	expect(await store.get('left')).toMatchObject(left)
	unlock()
	await recovered
	// One second is less than the ten before a first poll. The job that was waiting is therefore
	// only active, although the vendor would report success, while the one that was at the vendor
	// is asked for right away.
	await pass(SECOND)
	expect(await store.get('left')).toMatchObject(outcome)
	expect(backend.submit).toHaveBeenCalledTimes(submits)
})

test('an order that is still being prepared when the app is killed is sent by its next run', async () => {
	const store = new JobStore(':memory:')
	const killed = newEngine({ store })
	// Never settles, so the first engine stops before `submit`. The record must show that nothing
	// was sent, or the next run would have to fail the job for fear of a second order.
	killed.processor.buildReq = () => new Promise(() => {})
	const id = await killed.enqueue()
	await killed.pass(MINUTE)
	const { engine, backend, pass } = newEngine({ store })
	await engine.recover()
	await pass(SECOND)
	expect(await store.get(id)).toMatchObject({ status: 'active', vendorTaskId: 'task-1' })
	expect([killed.backend, backend].map(({ submit }) => submit.mock.calls.length)).toEqual([0, 1])
})

const one = { fileIds: ['one'], assetUrls: ['one'], assetUrl: 'one', path: 'one', mimeType: 'image/png' }
// The last column is the phase in which the job ends. A picture that has arrived still counts, so
// that job is completed without its second one. A task that may still exist at the vendor stays
// reclaimable.
test.each([
	['waits', { status: 'queued' }, 'failed'],
	['waits at a busy vendor', { status: 'queued', error: 'Too much' }, 'failed'],
	[
		'has made one of two pictures',
		{ type: 'image_gen', status: 'queued', input: { count: 2 }, result: { ...one, missing: 1 } },
		'completed',
	],
	['is tried again, and lost', { status: 'queued', vendorTaskId: 'old', firstSubmitAt: 0 }, 'reclaimable'],
	['is taken, and then refused', { vendorTaskId: 'old', firstSubmitAt: 999_000 }, 'failed'],
] as const)('a copy of the data folder orders nothing, where a job %s', async (what, left, phase) => {
	const { engine, store, backend, pass } = newEngine()
	await store.create(job(left))
	// The name of the row decides what the vendor says: the row that ends in `refused` gets a busy
	// refusal, which would normally put the job back into the queue and order it again.
	const error = what.endsWith('refused') ? new VendorRefusal('Too much', 'busy') : undefined
	backend.poll.mockResolvedValue({ status: 'failed', message: 'No such task', task: 'lost', error })
	// In a copy, the original may be working on the same jobs. What is left is ended with a
	// message that says so, and asking for a task that was already taken stays allowed.
	await engine.recover(undefined, { isCopy: true })
	await pass(MINUTE)
	const ended = (await store.get('left'))!
	expect(jobPhase(ended)).toBe(phase)
	expect(ended.error).toContain('the data folder was copied')
	expect(backend.submit).not.toHaveBeenCalled()
})

test('an answer to an older attempt changes nothing', async () => {
	const { engine, store, backend, settled, pass, enqueue } = newEngine()
	// Keeps the first `submit` open, so that its answer arrives when the job has already been
	// cancelled and started again.
	let answerFirst = (_: { vendorTaskId: string }) => {}
	backend.submit.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
	const id = await enqueue()
	await pass(0)
	await engine.cancel(id)
	expect(backend.submit.mock.calls[0]?.[1]?.signal?.aborted).toBe(true)
	expect(await store.get(id)).toMatchObject({ status: 'failed', error: 'Cancelled by user' })

	// The user presses twice. Only one press starts the job again.
	await Promise.all([engine.retry(id), engine.retry(id)])
	await pass(0)
	// Belongs to attempt 0, while the job is now in attempt 1. If it were accepted, the engine
	// would ask for `late` and lose sight of `task-1`.
	answerFirst({ vendorTaskId: 'late' })
	await pass(0)
	const running = await store.get(id)
	expect(running).toMatchObject({ status: 'active', vendorTaskId: 'task-1', attempts: 1 })
	expect(running).not.toHaveProperty('error')
	await expect(engine.retryWithInput(id, {})).rejects.toThrow(`Job "${id}" is still running`)
	await pass(10 * SECOND)
	expect(backend.poll.mock.calls.map(([task]) => task)).toEqual(['task-1'])
	expect(backend.submit).toHaveBeenCalledTimes(2)
	// The one call comes from the cancellation. The second attempt is still running.
	expect(settled).toHaveBeenCalledTimes(1)
})

test('a film whose download broke off is fetched again, and paid for once', async () => {
	const { store, backend, pass, enqueue } = newEngine()
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	for (let time = 0; time < 2; time++) backend.fetchResult.mockRejectedValueOnce(new TemporaryError('broke off'))
	const id = await enqueue()
	await pass(MINUTE)
	// Each broken download leads to another poll of the same task, at 10, 25 and 45 seconds. The
	// third brings the film, so `pollCount` is 3 while the order was sent once.
	expect(await store.get(id)).toMatchObject({ status: 'completed', pollCount: 3 })
	expect(backend.submit).toHaveBeenCalledTimes(1)
})

test('a film outlasts ten minutes without a network, and what its site says oddly as that returns', async () => {
	const { store, backend, pass, enqueue } = newEngine()
	const says = (message: string) => backend.poll.mockResolvedValue({ status: 'transient_error', message })
	const id = await enqueue()
	says('The site www.doubao.com could not be reached: page load failed: net::ERR_INTERNET_DISCONNECTED')
	await pass(10 * MINUTE)
	says('Doubao no longer shows how far the order is')
	// At 30 seconds between polls, this minute holds two odd answers, one below the limit of
	// three. The job only survives if the ten minutes of network errors before it did not count
	// towards that limit.
	await pass(MINUTE)
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	await pass(MINUTE)
	expect(await store.get(id)).toMatchObject({ status: 'completed' })
	expect(backend.submit).toHaveBeenCalledTimes(1)
})

const brokenOff = () => Promise.reject(new TemporaryError('broke off'))
test.each<[string, Partial<AsyncMediaAdapter<unknown>>, { orders: number; error?: string }]>([
	['the network', { poll: async () => ({ status: 'transient_error', message: 'No answer' }) }, { orders: 1 }],
	['three broken downloads', { fetchResult: brokenOff }, { orders: 1, error: 'broke off' }],
	['the time-out', { poll: async () => ({ status: 'running' }) }, { orders: 1, error: 'Timed out after 20 min' }],
	[
		'a wrong key',
		{ poll: async () => ({ status: 'failed', message: 'Key', task: 'unseen' }) },
		{ orders: 1, error: expect.stringMatching(/no longer accepts the API key.*: Key$/) },
	],
	['a page in place of it', { fetchResult: async () => resultOf(' <!DOCTYPE html><p>Sign in') }, { orders: 1 }],
	['its vendor', { poll: async () => ({ status: 'failed', message: 'Too dark' }) }, { orders: 2, error: 'Too dark' }],
])('a film that failed for %s is tried again', async (_, trouble, { orders, error }) => {
	// `orders` is the total after the retry. It is 1 where the vendor may still have the film,
	// because the old task is then asked for again, and 2 where the vendor itself has said that
	// the film failed.
	const { engine, store, backend, pass, enqueue } = newEngine()
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	// Keeps the working functions before `trouble` replaces them. They are put back below, so the
	// retry meets a vendor that is in order again.
	const { poll, fetchResult } = { ...backend }
	Object.assign(backend, trouble)
	const id = await enqueue()
	await pass(21 * MINUTE)
	const failed = { status: 'failed', ...(error && { error }) }
	// Waits in real time, because the provider's name is read from the disk.
	await vi.waitFor(async () => expect(await store.get(id)).toMatchObject(failed))

	Object.assign(backend, { poll, fetchResult })
	// Makes the retry take more than one poll, so that a reclaimed film also has to pass through
	// the running state.
	poll.mockResolvedValueOnce({ status: 'running' })
	await engine.retry(id)
	await pass(MINUTE)
	// The user presses once more.
	await engine.retry(id)
	await pass(MINUTE)
	// `attempts` is 1 although retry was called twice: the press on the completed job starts
	// nothing.
	expect(await store.get(id)).toMatchObject({ status: 'completed', attempts: 1 })
	expect(backend.submit).toHaveBeenCalledTimes(orders)
})

test('a film whose picture had failed is tried again with what the node has drawn since, and else says what is missing', async () => {
	const { engine, store, backend, pass } = newEngine()
	const picture = { type: 'image_gen', nodeId: 'cat', finishedAt: 1 } as const
	await store.create(job({ ...picture, id: 'old', status: 'completed', result: { assetUrl: 'old.png' } }))
	await store.create(job({ ...picture, id: 'refused', status: 'failed', createdAt: 2 }))
	// The second reference points to the picture that job `refused` was to make. It has no file,
	// so the film can't be ordered with it as it stands.
	const input = { prompt: 'A', refAssetUrls: ['wired.png', pendingAssetUrl('refused')] }
	await store.create(job({ id: 'film', status: 'failed', input }))
	// `old.png` is from the same node, but older than the refused picture. Using it would silently
	// make the film from something the user had already replaced, so the retry is rejected.
	await expect(engine.retry('film')).rejects.toThrow('What this was to be made from was never there')
	await store.create(job({ ...picture, id: 'new', status: 'completed', createdAt: 3, result: { assetUrl: 'new.png' } }))
	await engine.retry('film')
	await pass(SECOND)
	// The new picture takes the place of the pending one, and the order of the references is kept.
	expect(backend.submit.mock.calls[0]![0]).toMatchObject({ refAssetUrls: ['wired.png', 'new.png'] })
})

test('a task that its vendor has lost is ordered anew at the next try, and only then', async () => {
	const { engine, store, backend, pass, enqueue } = newEngine()
	const lost = { status: 'failed', message: 'No such task', task: 'lost' } as const
	// The first `lost` ends the first attempt. The second answers the retry, should it ask for the
	// old task once more. From then on the new order succeeds.
	backend.poll.mockResolvedValueOnce(lost).mockResolvedValueOnce(lost).mockResolvedValue({ status: 'succeeded' })
	const id = await enqueue()
	await pass(MINUTE)
	expect(await store.get(id)).toMatchObject({ status: 'failed', error: 'No such task' })
	// Losing the task doesn't lead to a new order by itself, because that would cost money without
	// anybody having asked for it.
	expect(backend.submit).toHaveBeenCalledTimes(1)
	await engine.retry(id)
	await pass(MINUTE)
	expect(await store.get(id)).toMatchObject({ status: 'completed' })
	expect(backend.submit).toHaveBeenCalledTimes(2)
})

test('a film that is only found to be lost at a retry without a price is not ordered anew before the next one', async () => {
	const { engine, backend, pass, enqueue } = newEngine()
	backend.poll.mockResolvedValue({ status: 'running' })
	const id = await enqueue()
	// Runs into the time-out of 20 minutes. The task is not known to be lost at that point, so the
	// first retry asks for it.
	await pass(21 * MINUTE)
	backend.poll.mockResolvedValue({ status: 'failed', message: 'No such task', task: 'lost' })
	// The first retry only finds out that the task is gone, and the number of orders stays 1. The
	// second one starts from that knowledge and orders anew, which makes 2.
	for (const orders of [1, 2]) {
		await engine.retry(id)
		await pass(SECOND)
		expect(backend.submit).toHaveBeenCalledTimes(orders)
	}
})

test('a lost task whose new order is refused leaves nothing that may still be had', async () => {
	const { engine, store, backend, pass, enqueue } = newEngine()
	backend.poll.mockResolvedValue({ status: 'failed', message: 'No such task', task: 'lost' })
	const id = await enqueue()
	await pass(MINUTE)
	expect(jobPhase((await store.get(id))!)).toBe('reclaimable')
	backend.submit.mockRejectedValueOnce(new Error('Too dark'))
	await engine.retry(id)
	await pass(MINUTE)
	// The phase has to change from `reclaimable` to `failed`. Otherwise the user would be offered
	// a film from a task that has been given up.
	expect(jobPhase((await store.get(id))!)).toBe('failed')
})

// An `undefined` error means that the file is accepted. A leading brace or angle bracket alone is
// not enough to reject it: an SVG starts like a web page, and a format of its own may start like
// JSON.
test.each([
	['', 'The vendor sent an empty file'],
	[
		'<html><title>502 Bad Gateway</title><h1>502 Bad Gateway',
		'The vendor sent a message in place of the result: 502 Bad Gateway',
	],
	['{"error": "expired"}', 'The vendor sent a message in place of the result: {"error": "expired"}'],
	['{ not JSON, but a format of its own', undefined],
	['<svg xmlns="http://www.w3.org/2000/svg"/>', undefined],
])('a result of %j', async (content, error) => {
	const { store, backend, storeAsset, pass, enqueue } = newEngine()
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	backend.fetchResult.mockResolvedValue(resultOf(content))
	const id = await enqueue()
	await pass(MINUTE)
	expect(await store.get(id)).toMatchObject(error ? { status: 'failed', error } : { status: 'completed' })
	expect(storeAsset).toHaveBeenCalledTimes(error ? 0 : 1)
})

test('what a step has brought outlasts a full disk, until the job is cancelled', async () => {
	vi.spyOn(console, 'error').mockReturnValue()
	const { engine, store, backend, storeAsset, pass, enqueue } = newEngine()
	const update = vi.spyOn(store, 'update')
	const isFull = () => Promise.reject(new Error('database or disk is full'))
	// The disk fills up at the moment the vendor takes the order, so the engine has an id that it
	// can't write down. It has to keep it in memory and go on.
	backend.submit.mockImplementation(async () => {
		update.mockImplementation(isFull)
		return { vendorTaskId: 'task-1' }
	})
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	// The vendor only sends the picture once.
	backend.fetchResult.mockRejectedValue(new Error('Unknown vendorTaskId'))
	backend.fetchResult.mockResolvedValueOnce(resultOf('one'))
	const id = await enqueue()
	await pass(MINUTE)
	// A minute later the stored record still lacks the id, though the order was taken.
	expect(await store.get(id)).not.toHaveProperty('vendorTaskId')
	update.mockRestore()
	// There is room for records again, but storing the file fails twice. The job can only complete
	// if the engine keeps the fetched bytes, because a second fetch would be rejected.
	storeAsset.mockImplementationOnce(isFull).mockImplementationOnce(isFull)
	await pass(MINUTE)
	expect(await store.get(id)).toMatchObject({ status: 'completed', result: { path: '/assets/one' } })
	expect((await store.get(id))?.error).toBeUndefined()

	backend.submit.mockResolvedValue({ vendorTaskId: 'task-2' })
	backend.fetchResult.mockResolvedValueOnce(resultOf('two'))
	storeAsset.mockImplementation(isFull)
	const unwanted = await enqueue()
	await pass(MINUTE)
	// As long as the disk is full the job neither fails nor ends. It shows the reason and keeps
	// trying.
	expect(await store.get(unwanted)).toMatchObject({ status: 'active', error: 'database or disk is full' })
	await engine.cancel(unwanted)
	storeAsset.mockClear()
	await pass(MINUTE)
	// One try may have been under way when the job was cancelled. A second would mean that the
	// engine goes on trying for a job that nobody wants.
	expect(storeAsset.mock.calls.length).toBeLessThan(2)
	expect(await store.get(unwanted)).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
})

test.each(['hvc1', 'hev1'])(
	'a film in H.265 (%s) is there from the moment it came, and ordered once, however its conversion ends',
	async (format) => {
		const file = Buffer.from(`mp4 stsd            ${format}`)
		const raw = join(assetsDir, 'raw.mp4')
		const asItCame = { status: 'completed', result: { fileIds: ['raw'], assetUrls: [assetUrlOf(raw)], path: raw } }
		// Sets up an engine whose vendor delivers this film. The file is written each time,
		// because a conversion that succeeds deletes it. It has to be on the disk, since the test
		// looks there in the end.
		const toMake = async (store = new JobStore(':memory:')) => {
			const tools = newEngine({ store })
			mkdirSync(assetsDir, { recursive: true })
			writeFileSync(raw, file)
			tools.backend.poll.mockResolvedValue({ status: 'succeeded' })
			tools.backend.fetchResult.mockResolvedValue({ bytes: file, mimeType: 'video/mp4' })
			tools.storeAsset.mockResolvedValue(new StoredAsset('raw', raw, 'video/mp4', file))
			return tools
		}
		const converted = { fileId: 'new', path: join(assetsDir, 'new.mp4') }
		const endless = () => new Promise<undefined>(() => {})

		const first = await toMake()
		first.convertFilm.mockImplementation(endless)
		const id = await first.enqueue()
		await first.pass(MINUTE)
		// The record already has the film, but the storyboard doesn't get it while the conversion
		// is running. It would otherwise receive a file that is about to be replaced.
		expect(toShotResult((await first.store.get(id))!)).toBeUndefined()
		// The app was killed. It now ends again while it is converting the film.
		const next = await toMake(first.store)
		// The first conversion breaks off because the app closes, which doesn't count as a failure
		// of the film. The next one delivers the new file.
		next.convertFilm.mockRejectedValueOnce(new Failure(reason('appClosed'))).mockResolvedValueOnce(converted)
		await next.engine.recover()
		await next.pass(MINUTE)
		const { path } = converted
		const result = {
			fileIds: ['new'],
			assetUrls: [assetUrlOf(path)],
			assetUrl: assetUrlOf(path),
			path,
			modelId: 'minimax-Hailuo-02',
		}
		expect(await next.store.get(id)).toMatchObject({ status: 'completed', costUsd: 0.25, result })
		// The film as it came is deleted once the record points to the converted one. The order
		// matters: deleted earlier, a crash in between would leave a record without a file.
		await vi.waitFor(() => expect(existsSync(raw)).toBe(false))
		// The second run has neither ordered nor asked the vendor. It works from the film that the
		// first run stored.
		expect([next.backend.submit, next.backend.poll].map(({ mock }) => mock.calls)).toEqual([[], []])

		const cancelled = await toMake()
		cancelled.convertFilm.mockImplementation(endless)
		const unwanted = await cancelled.enqueue()
		await cancelled.pass(MINUTE)
		await cancelled.engine.cancel(unwanted)
		// Cancelling stops the conversion, but the film has been paid for and is there. The job
		// therefore stays completed with the file as it came.
		expect(cancelled.convertFilm.mock.calls[0]![1].aborted).toBe(true)
		expect(await cancelled.store.get(unwanted)).toMatchObject(asItCame)

		const without = await toMake()
		const kept = await without.enqueue()
		await without.pass(MINUTE)
		expect(await without.store.get(kept)).toMatchObject(asItCame)
		expect(existsSync(raw)).toBe(true)
	},
)

test('who knows a job before it begins can’t order it twice', async () => {
	const { engine, backend, pass } = newEngine()
	const order = () => engine.enqueue({ jobId: 'mine', type: 'video_gen', input: { prompt: 'A' } })
	// Both orders start before either is stored, so a check that reads the store first and writes
	// later would let both through. The first call wins.
	const orders = await Promise.allSettled([order(), order()])
	expect(orders.map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
	await pass(MINUTE)
	await expect(order()).rejects.toThrow('Job "mine" exists already')
	expect(backend.submit).toHaveBeenCalledTimes(1)
})

test('a cancelled job stays cancelled, whatever the vendor answers later', async () => {
	const { engine, store, backend, settled, pass, enqueue } = newEngine()
	let answer = (_: PollResult) => {}
	// The job is cancelled while this poll is open. Its success then arrives for a job that has
	// ended, and must not bring it back.
	backend.poll.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
	const id = await enqueue()
	await pass(10 * SECOND)
	await engine.cancel(id)
	answer({ status: 'succeeded' })
	await pass(MINUTE)
	// A second cancellation is accepted, but it doesn't announce the end again.
	await engine.cancel(id)
	expect(await store.get(id)).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
	expect(settled).toHaveBeenCalledTimes(1)
	await expect(engine.retry('nobody')).rejects.toThrow('Job "nobody" not found')
})

test('a job cancelled while its references are read is never sent', async () => {
	const { engine, backend, processor, pass, enqueue } = newEngine()
	let read = (_: Record<string, unknown>) => {}
	// Reading the references is the last wait before the order. The job has to be checked again
	// afterwards, or a cancelled one would be sent and paid for.
	processor.buildReq = () => new Promise((resolve) => (read = resolve))
	const id = await enqueue()
	await pass(0)
	await engine.cancel(id)
	read({})
	await pass(MINUTE)
	expect(backend.submit).not.toHaveBeenCalled()
})

test('the vendor that took a job is asked for it, though its task is routed elsewhere by now', async () => {
	const { processor, pass, enqueue } = newEngine()
	await enqueue()
	await pass(0)
	// Forgets the call that was made for the order, so that what follows checks the call for the
	// poll.
	processor.resolve.mockClear()
	await pass(10 * SECOND)
	expect(processor.resolve).toHaveBeenCalledWith(
		expect.objectContaining({ prompt: 'A', providerId: 'routed', model: 'minimax-Hailuo-02' }),
	)
})

test('who lacks a web account is asked to sign in', async () => {
	const { store, backend, announceNeedsLogin, pass, enqueue } = newEngine()
	// The engine recognises this error by `name` and `providerId`. It can reach it in two ways, as
	// a rejection of `submit` or inside the answer to a poll, and both have to ask for a sign-in.
	const error = Object.assign(new Error('Nobody has signed in'), {
		name: 'MissingProviderAccountError',
		providerId: 'web-1',
	})
	backend.submit.mockRejectedValueOnce(error)
	const refused = await enqueue()
	backend.poll.mockResolvedValue({ status: 'failed', message: 'No account', error })
	const later = await enqueue()
	await pass(10 * SECOND)
	expect(announceNeedsLogin.mock.calls).toEqual([
		['web-1', refused],
		['web-1', later],
	])
	expect(await store.get(refused)).toMatchObject({ status: 'failed', error: 'Nobody has signed in' })
})

test('films that the vendor of a plugin makes wait two minutes for their plugin; new ones only as the app starts', async () => {
	const { engine, store, processor, backend, pass, enqueue } = newEngine()
	const resolve = processor.resolve.getMockImplementation()!
	for (const id of ['kept', 'lost']) await store.create(job({ id, vendorTaskId: id, firstSubmitAt: 1_000_000 }))
	await store.create(job({ id: 'queued', status: 'queued' }))
	// No processor exists for `x`. A plugin could still bring one, so this job waits like the
	// others before it fails.
	await store.create(job({ id: 'unknown', status: 'queued', type: 'x' }))
	processor.resolve.mockImplementation(async () => {
		throw new MissingVendorError('Provider "filmhouse" not found')
	})
	await engine.recover()
	await pass(MINUTE)
	const states = async (...ids: string[]) =>
		(await Promise.all(ids.map((id) => store.get(id)))).map((job) => job?.error ?? job?.status)
	// `states` prefers the error to the status. Plain statuses thus also show that no job
	// complains while its plugin may still come.
	expect(await states('kept', 'lost', 'queued', 'unknown')).toEqual(['active', 'active', 'queued', 'queued'])
	// The plugin is there now for every job but the one whose prompt is `lost`.
	processor.resolve.mockImplementation(async (input) => {
		if (input.prompt === 'lost') throw new MissingVendorError('gone')
		return await resolve(input)
	})
	await store.update('lost', { input: { prompt: 'lost' } })
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	await pass(2 * SECOND)
	expect(await states('kept', 'lost', 'queued')).toEqual(['completed', 'active', 'active'])
	// Altogether 2 minutes and 2 seconds have passed, just beyond the time that a job waits for
	// its plugin.
	await pass(MINUTE)
	expect(await states('lost', 'unknown')).toEqual(['gone', 'No processor for job type "x"'])
	// The start is over, so a new order without a vendor fails at once and keeps nobody waiting.
	const later = await enqueue({ prompt: 'lost' })
	await pass(0)
	expect(await states(later)).toEqual(['gone'])
	expect(backend.submit).toHaveBeenCalledTimes(1)
})

test('nobody waits at the start for a vendor that no plugin could bring; what it has taken waits, says why, and is fetched', async () => {
	const { engine, store, processor, backend, pass } = newEngine({ mayVendorsCome: false })
	await store.create(job({ id: 'new', status: 'queued' }))
	await store.create(job({ id: 'taken', vendorTaskId: 'taken', firstSubmitAt: 1_000_000 }))
	const resolve = processor.resolve.getMockImplementation()!
	const gone = reason('providerGone', { provider: 'filmhouse' })
	processor.resolve.mockRejectedValue(new MissingVendorError(gone))
	await engine.recover()
	await pass(2 * SECOND)
	const error = 'Provider "filmhouse" not found'
	// A new order has cost nothing and can fail. The taken one may be paid for already, so it
	// stays active and shows the same message as its reason for waiting.
	expect([await store.get('new'), await store.get('taken')]).toMatchObject([
		{ status: 'failed', error },
		{ status: 'active', error },
	])
	processor.resolve.mockImplementation(resolve)
	await pass(4 * SECOND)
	expect(backend.poll).toHaveBeenCalled()
	expect((await store.get('taken'))?.error).toBeUndefined()
})

test('an order also waits for a plugin that has been loaded by the time its vendor is found missing', async () => {
	const { engine, store, processor, isPluginAwaited, pass, enqueue } = newEngine()
	await engine.recover()
	// The plugin finishes loading between the search for its vendor and the answer that there is
	// none. By then nothing more is awaited, but the vendor exists, so the engine has to look once
	// more before it fails the job.
	processor.resolve.mockImplementationOnce(async () => {
		isPluginAwaited.mockResolvedValue(false)
		throw new MissingVendorError(reason('noProvider'))
	})
	const id = await enqueue()
	await pass(2 * SECOND)
	expect(await store.get(id)).toMatchObject({ status: 'active' })
})

test.each([
	['a plugin that comes later', new MissingVendorError('gone'), 1, 1],
	['a plugin that never comes', new MissingVendorError('gone'), 3, 2],
	['a provider that was deleted', new MissingVendorError('gone'), 1, 2],
	['a locked keychain', new Failure(reason('keyLocked', { provider: 'filmhouse' })), 3, 1],
])(
	'a film that is tried again is ordered elsewhere only when nobody can ask for it: %s',
	async (what, error, minutes, orders) => {
		// Derived from the name of the row: for a deleted provider there is no plugin to wait for.
		const mayVendorsCome = !what.endsWith('deleted')
		const { engine, store, processor, backend, pass, enqueue } = newEngine({ mayVendorsCome })
		backend.poll.mockResolvedValue({ status: 'transient_error', message: 'No answer' })
		const id = await enqueue()
		// Three odd answers, at 10, 25 and 45 seconds, end the job within this minute. The vendor
		// may still have the film, so it is reclaimable.
		await pass(MINUTE)
		expect(jobPhase((await store.get(id))!)).toBe('reclaimable')
		backend.poll.mockResolvedValue({ status: 'succeeded' })
		const resolve = processor.resolve.getMockImplementation()!
		// The provider that has the film can't be used, but another could make it. Ordering there
		// would pay a second time, so it must not happen while the first may come back. A locked
		// keychain counts as such a case even after three minutes.
		processor.resolve.mockImplementation(async (input) => {
			if (input.providerId === 'routed') throw error
			return await resolve({ ...input, providerId: 'elsewhere' })
		})
		await engine.retry(id)
		await pass(minutes * MINUTE)
		processor.resolve.mockImplementation(resolve)
		await engine.retry(id)
		await pass(MINUTE)
		expect(await store.get(id)).toMatchObject({ status: 'completed' })
		expect(backend.submit).toHaveBeenCalledTimes(orders)
	},
)

const busy = (retryAfterMs?: number) => new VendorRefusal('Too many tasks', 'busy', retryAfterMs)

test('what a busy vendor refuses waits in one line, and each is ordered once it has room', async () => {
	const { engine, store, backend, pass, enqueue } = newEngine()
	// The vendor has room for two tasks at a time. A place is freed when a task is polled.
	const atWork = new Set<string>()
	const taken: string[] = []
	backend.submit.mockImplementation(async (request) => {
		const { prompt, model } = request as Record<string, string>
		// Another model of the same provider is never busy here. Its order must not wait behind
		// those for the busy one.
		if (model === 'other') return { vendorTaskId: prompt! }
		if (atWork.size === 2) throw busy(20 * SECOND)
		atWork.add(prompt!)
		taken.push(prompt!)
		return { vendorTaskId: prompt! }
	})
	backend.poll.mockImplementation(async (task) => {
		atWork.delete(task)
		return { status: 'succeeded' }
	})
	const ids = []
	for (const prompt of ['1', '2', '3', '4', '5']) ids.push(await enqueue({ prompt }))
	await pass(0)
	const waiting = { status: 'queued', error: 'Too many tasks' }
	expect(await store.get(ids[2]!)).toMatchObject(waiting)
	ids.push(await enqueue({ prompt: 'later' }))
	const elsewhere = await enqueue({ prompt: 'elsewhere', model: 'other' })
	await pass(SECOND)
	expect(await store.get(ids[5]!)).toMatchObject(waiting)
	expect(await store.get(elsewhere)).toMatchObject({ status: 'active' })
	// Orders 1, 2 and 3 were sent, the third was refused, and `elsewhere` makes four. The orders
	// 4, 5 and `later` were not sent at all: they joined the line as soon as the vendor was known
	// to be busy.
	expect(backend.submit).toHaveBeenCalledTimes(4)

	await engine.cancel(ids[3]!)
	await pass(2 * MINUTE)
	// The line keeps its order. The cancelled job is skipped and doesn't hold up those behind it.
	expect(taken).toEqual(['1', '2', '3', '5', 'later'])
	const jobs = await Promise.all(ids.map((id) => store.get(id)))
	const [done, cancelled] = ['completed', 'Cancelled by user']
	expect(jobs.map((job) => job?.error ?? job?.status)).toEqual([done, done, done, cancelled, done, done])
})

test('what waits for a busy vendor is ordered only if its node is still there, also by the next run of the app', async () => {
	const first = newEngine()
	const nodes = new Set(['kept', 'deleted', 'shot'])
	const hasNode = async (id: string) => nodes.has(id)
	first.hasPlace.mockImplementation(hasNode)
	first.backend.submit.mockRejectedValueOnce(busy(20 * SECOND))
	const order = async (nodeId: string, origin?: string) =>
		(await first.engine.enqueue({ type: 'video_gen', nodeId, origin, input: { prompt: nodeId } })).jobId
	await order('kept')
	const deleted = await order('deleted')
	await order('never there')
	await order('shot', 'storyboard')
	await first.pass(SECOND)
	nodes.delete('deleted')
	nodes.delete('shot')
	await first.pass(MINUTE)
	const ordered = ({ backend }: typeof first) => backend.submit.mock.calls.map(([request]) => Object(request).prompt)
	// `kept` appears twice because its first try was refused. `deleted` is dropped while it waits.
	// `never there` had no node when it was ordered, so a missing node means nothing for it, and
	// `shot` belongs to the storyboard and not to a node.
	expect(ordered(first)).toEqual(['kept', 'kept', 'never there', 'shot'])
	expect(await first.store.get(deleted)).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
	// The user wants the result, although its node is gone.
	await first.engine.retry(deleted)
	await first.pass(MINUTE)
	expect(ordered(first).at(-1)).toBe('deleted')

	first.backend.submit.mockRejectedValue(busy(10 * MINUTE))
	for (const id of ['kept', 'never there']) await order(id)
	await first.pass(SECOND)
	const next = newEngine({ store: first.store })
	next.hasPlace.mockImplementation(hasNode)
	await next.engine.recover()
	await next.pass(MINUTE)
	// The new run drops `never there`: its node is not found when the job is looked at again.
	expect(ordered(next)).toEqual(['kept'])
})

test('whom an order was found for makes it, whoever serves by its turn; another try is a new order', async () => {
	const { engine, store, backend, processor, pass, enqueue } = newEngine()
	backend.submit.mockRejectedValueOnce(new VendorRefusal('Too many tasks at once', 'busy'))
	const id = await enqueue()
	await pass(SECOND)
	const resolve = processor.resolve.getMockImplementation()!
	// A provider in the input wins, and `dear` serves the rest. This plays a routing that has
	// changed while the first job was waiting.
	processor.resolve.mockImplementation((input, ...order) => resolve({ providerId: 'dear', ...input }, ...order))
	processor.findMaker.mockResolvedValue({ providerId: 'dear', modelId: 'dear-1' })
	// A job from an earlier release has no provider yet.
	await store.create(job({ id: 'former', status: 'queued' }))
	await engine.recover()
	await pass(MINUTE)
	const makers = async () => [(await store.get(id))!.providerId, (await store.get('former'))!.providerId]
	// The waiting job keeps the provider it was ordered from, so its price doesn't change without
	// notice. The record without a provider gets the one that serves now.
	expect(await makers()).toEqual(['routed', 'dear'])
	await engine.cancel(id)
	await engine.retry(id)
	// After a retry the old agreement no longer holds, and the job goes to whoever serves at that
	// moment.
	expect(await makers()).toEqual(['dear', 'dear'])
})

test('a picture is refused while it is made; what came of several is kept, and only the rest asked for again', async () => {
	const { store, backend, pass, enqueue } = newEngine()
	// Has already resolved, so each order is polled without the usual ten seconds. What remains to
	// be waited for is the pause after a refusal.
	const ended = Promise.resolve()
	backend.submit.mockResolvedValue({ vendorTaskId: 'task-1', ended })
	backend.poll.mockResolvedValueOnce({ status: 'failed', message: 'Too many tasks', error: busy() })
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	backend.fetchResult.mockResolvedValueOnce({
		...resultOf('one'),
		costUsd: 0.1,
		refused: { count: 2, refusal: busy() },
	})
	const more = [resultOf('three')]
	backend.fetchResult.mockResolvedValueOnce({ ...resultOf('two'), more, costUsd: 0.2 })
	const id = await enqueue({ count: 3 })
	// The refusal names no time, so the pause is 30 seconds. After 29 the job still waits. The
	// next pass reaches the second try at 30, and the last one reaches the third at 60.
	await pass(29 * SECOND)
	expect(await store.get(id)).toMatchObject({ status: 'queued', error: 'Too many tasks' })
	await pass(30 * SECOND)
	expect(await store.get(id)).toMatchObject({ status: 'queued', result: { fileIds: ['one'], missing: 2 } })
	await pass(30 * SECOND)
	const done = await store.get(id)
	// In floating point, 0.1 + 0.2 gives 0.30000000000000004. The sum has to be rounded to match
	// 0.3 here.
	expect(done).toMatchObject({ status: 'completed', costUsd: 0.3, result: { fileIds: ['one', 'two', 'three'] } })
	expect(done).not.toHaveProperty('error')
	expect(done?.result).not.toHaveProperty('missing')
	// The first order was refused as a whole and is repeated with 3. The second brought one
	// picture, so the third asks for the 2 that are missing.
	expect(backend.submit.mock.calls.map(([request]) => request)).toMatchObject([
		{ count: 3 },
		{ count: 3 },
		{ count: 2 },
	])
})

test('pictures that came count, though the rest fails for good, or is cancelled', async () => {
	const { engine, store, backend, pass, enqueue } = newEngine()
	backend.poll
		.mockResolvedValueOnce({ status: 'succeeded' })
		.mockResolvedValue({ status: 'failed', message: 'Too dark' })
	backend.fetchResult.mockResolvedValueOnce({ ...resultOf('one'), refused: { count: 3, refusal: busy(SECOND) } })
	const id = await enqueue({ count: 4 })
	await pass(MINUTE)
	// One of four came, and the three that were ordered again failed for good. The job is
	// completed, because its picture can be used, and the error tells why there are no more.
	const error = 'Only 1 of 4 arrived: Too dark'
	expect(await store.get(id)).toMatchObject({ status: 'completed', error, result: { fileIds: ['one'] } })

	backend.poll.mockResolvedValue({ status: 'succeeded' })
	// Of three pictures one came, one failed for good and one was refused for now. Only the
	// refused one is ordered again. The message names the earlier failure, although the last order
	// succeeded.
	backend.fetchResult.mockResolvedValueOnce({
		...resultOf('two'),
		failure: new Error('Too bright'),
		refused: { count: 1, refusal: busy(SECOND) },
	})
	backend.fetchResult.mockResolvedValueOnce(resultOf('three'))
	const later = await enqueue({ count: 3 })
	await pass(MINUTE)
	expect(await store.get(later)).toMatchObject({ status: 'completed', error: 'Only 2 of 3 arrived: Too bright' })

	backend.fetchResult.mockResolvedValueOnce({ ...resultOf('four'), refused: { count: 1, refusal: busy(MINUTE) } })
	const cancelled = await enqueue({ count: 2 })
	await pass(30 * SECOND)
	// The rest is still waiting for the vendor. Cancelling gives up that rest but keeps the
	// picture that is there.
	await engine.cancel(cancelled)
	const enough = {
		status: 'completed',
		error: 'Only 1 of 2 arrived: Cancelled by user',
		result: { fileIds: ['four'] },
	}
	expect(await store.get(cancelled)).toMatchObject(enough)
})

test('of pictures of which one may have been made only the others are ordered again, and all at a retry', async () => {
	const { engine, store, backend, pass, enqueue } = newEngine()
	// Two of the three were refused. The third broke off and may have been made, so ordering it
	// again could pay for it twice.
	const error = new PartlyRefusedError(busy(SECOND), 2, new Error('It broke off'))
	const refusal: PollResult = { status: 'failed', message: '', error }
	backend.poll.mockResolvedValueOnce(refusal).mockResolvedValueOnce({ status: 'failed', message: 'Too dark' })
	const id = await enqueue({ count: 3 })
	await pass(MINUTE)
	expect(jobPhase((await store.get(id))!)).toBe('failed')

	backend.poll.mockResolvedValueOnce(refusal).mockResolvedValueOnce({ status: 'succeeded' })
	backend.fetchResult.mockResolvedValueOnce({ ...resultOf('one'), more: [resultOf('two')] })
	await engine.retry(id)
	await pass(MINUTE)
	expect(await store.get(id)).toMatchObject({ status: 'completed', error: 'Only 2 of 3 arrived: It broke off' })
	// Each attempt asks for 3 and then for the 2 that were refused. The retry starts from 3
	// because the first attempt brought nothing.
	expect(backend.submit.mock.calls.map(([request]) => request)).toMatchObject([3, 2, 3, 2].map((count) => ({ count })))
})

test('of several pictures those count that can be fetched; all that were made are booked', async () => {
	const { store, backend, pass, enqueue } = newEngine()
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	const [more, failure] = [[resultOf(''), resultOf('two')], new Error('HTTP 404')]
	// Four pictures were made: `one`, an empty file, `two`, and one that is lost. Two can be
	// stored, but the vendor charges for four, so the cost is 4 × 0.25 = 1.
	backend.fetchResult.mockResolvedValueOnce({ ...resultOf('one'), more, failure, lost: 1 })
	const id = await enqueue({ count: 4 })
	await pass(MINUTE)
	const error = 'Only 2 of 4 arrived: HTTP 404'
	expect(await store.get(id)).toMatchObject({ error, costUsd: 1, result: { fileIds: ['one', 'two'] } })
})

test.each([
	['accountEmpty', /^The account at routed has no credit.* top it up there.*: No\.$/],
	['wrongKey', /^routed does not accept the API key.* correct it under Settings.*: No\.$/],
	['contentRefused', /^routed has refused this: its check of contents.* Change them.*: No\.$/],
] as const)(
	'an order that is refused as "%s" fails at once, and says what to do; another try is a new order',
	async (kind, says) => {
		const { engine, store, backend, pass, enqueue } = newEngine()
		// None of these kinds goes away by waiting, so the job must not return to the queue as it
		// would for `busy`. The message puts advice before the vendor's own words.
		backend.poll.mockResolvedValueOnce({ status: 'failed', error: new VendorRefusal('No.', kind) })
		const id = await enqueue()
		await pass(10 * SECOND)
		const error = expect.stringMatching(says)
		// Waits in real time, because the job ends outside the controlled clock, and `pass` may
		// return before that.
		await vi.waitFor(async () => expect(await store.get(id)).toMatchObject({ status: 'failed', error }))
		await engine.retry(id)
		await pass(0)
		await vi.waitFor(() => expect(backend.submit).toHaveBeenCalledTimes(2))
	},
)

test('a model that is gone gives way to others, and the one that is taken is kept', async () => {
	const { engine, store, backend, processor, replaceModel, pass } = newEngine()
	const row = ['first', 'second', 'third']
	processor.resolve.mockImplementation(async (input, refused = []) => {
		// The number of models refused so far picks the next one. After three refusals `third` is
		// offered again, so the engine has to notice that it has already been refused, or it would
		// go on for ever.
		const modelId = String(input.model ?? row[refused.length] ?? 'third')
		return { backend, providerId: 'routed', modelId }
	})
	const gone = new VendorRefusal('No such model', 'gone')
	const order = (nodeId: string) => engine.enqueue({ type: 'video_gen', nodeId, input: { prompt: 'A' } })
	backend.submit.mockRejectedValueOnce(gone).mockRejectedValueOnce(gone)
	const { jobId } = await order('n')
	await pass(SECOND)
	expect(await store.get(jobId)).toMatchObject({ status: 'active', modelId: 'third' })
	// The node is told once, when a model has taken the order. It goes straight from `first` to
	// `third` and never hears of `second`, which was gone too.
	expect(replaceModel.mock.calls).toEqual([[{ nodeId: 'n', providerId: 'routed', model: 'first', successor: 'third' }]])

	// Without another model the job fails with the vendor's message.
	backend.submit.mockRejectedValue(gone)
	const lost = await order('m')
	await pass(SECOND)
	expect(await store.get(lost.jobId)).toMatchObject({ status: 'failed', error: 'No such model' })
	// Three orders for the first job, of which the last was taken, and three for the second, all
	// refused.
	expect(backend.submit).toHaveBeenCalledTimes(6)
})

test('results that are there at once are fetched and stored a few at a time', async () => {
	const { store, backend, storeAsset, pass, enqueue } = newEngine()
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	let atOnce = 0
	let most = 0
	backend.fetchResult.mockImplementation(async () => {
		// Counts a result from the start of its download until it is written, because its bytes
		// are in memory for that whole time. With 30 films at once, a limit on downloads alone
		// would not be enough.
		most = Math.max(most, ++atOnce)
		return resultOf('one')
	})
	const write = storeAsset.getMockImplementation()!
	storeAsset.mockImplementation(async (...file) => {
		// Writing takes more turns than `pass` waits for. The jobs therefore pile up if nothing
		// holds them back, and the last one is awaited in real time below.
		for (let turn = 0; turn < 100; turn++) await new Promise(setImmediate)
		atOnce--
		return write(...file)
	})
	const ids = await Promise.all(Array.from({ length: 30 }, () => enqueue()))
	await pass(MINUTE)
	await vi.waitFor(async () => expect(await store.get(ids.at(-1)!)).toMatchObject({ status: 'completed' }))
	expect(most).toBe(4)
})

test('of the pictures of one press three are drawn at a time, and the others can be taken back', async () => {
	const { engine, store, backend, pass } = newEngine()
	const order = (name: string, batch = 'press') =>
		engine.enqueue({ type: 'image_gen', jobId: name, origin: 'storyboard', input: { prompt: name, batch } })
	for (const name of ['a', 'b', 'c', 'd', 'e', 'f']) await order(name)
	await order('other', 'another press')
	await pass(SECOND)
	const ordered = () => backend.submit.mock.calls.map(([request]) => (request as { prompt: string }).prompt)
	// The limit of three holds for each `batch`. The picture of another press is drawn although it
	// was ordered last.
	expect(ordered()).toEqual(['a', 'b', 'c', 'other'])
	await engine.cancel('b')
	await pass(SECOND)
	expect(ordered().at(-1)).toBe('d')

	// Returns how many of the matching jobs go on: `a`, `c` and `d` are at the vendor and will be
	// paid for anyway. `e` and `f` have not been ordered and are taken back.
	expect(await engine.takeBack(({ input }) => input.batch === 'press')).toBe(3)
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	await pass(10 * MINUTE)
	expect(ordered()).toHaveLength(5)
	const ends = await Promise.all(['a', 'd', 'e', 'f', 'other'].map(async (id) => (await store.get(id))?.status))
	expect(ends).toEqual(['completed', 'completed', 'failed', 'failed', 'completed'])
})

test('pictures of a press that an earlier run of the app has ordered count among the three', async () => {
	const store = new JobStore(':memory:')
	const picture = { type: 'image_gen', origin: 'storyboard', input: { prompt: 'A', batch: 'press' } }
	// Three pictures that were taken before the app closed. The new run has to count them,
	// although it didn't order them itself, or six could be drawn at a time.
	for (const id of ['1', '2', '3']) await store.create(job({ ...picture, id, vendorTaskId: id, createdAt: 2 }))
	await store.create(job({ ...picture, id: 'next', status: 'queued' }))
	const { engine, backend, pass } = newEngine({ store })
	await engine.recover()
	await pass(5 * SECOND)
	expect(backend.submit).not.toHaveBeenCalled()
	backend.poll.mockResolvedValue({ status: 'succeeded' })
	await pass(5 * MINUTE)
	expect(backend.submit).toHaveBeenCalledOnce()
})

test('a cover is described once its turn has come, and not at all where nobody draws it or its project is gone', async () => {
	const { engine, store, backend, processor, desk, pass } = newEngine()
	const order = async (jobId: string) => {
		const input = { system: 'Describe', prompt: 'Mara', styleLine: 'In ink', projectId: jobId }
		await engine.enqueue({ type: 'image_gen', jobId, origin: 'storyboard', input })
		await pass(SECOND)
		return await store.get(jobId)
	}
	desk.writeText.mockResolvedValue('A keeper')
	const drawn = await order('drawn')
	// The written description replaces the request for it. `system` and `styleLine` are gone from
	// the input, so a retry doesn't have the words written again or the style added twice.
	expect(drawn?.input).toEqual({ prompt: 'A keeper\nIn ink', typedPrompt: 'A keeper', projectId: 'drawn' })
	processor.resolve.mockRejectedValueOnce(new Error('Nobody draws'))
	expect((await order('undrawn'))?.error).toBe('Nobody draws')
	desk.whyUnwanted.mockResolvedValueOnce('placeGone')
	expect((await order('deleted'))?.error).toMatch('has been deleted')
	// Of three covers one was described and drawn. The other two were stopped before the words,
	// which cost money too.
	expect([desk.writeText.mock.calls.length, backend.submit.mock.calls.length]).toEqual([1, 1])
})

test('covers that are taken back while three are described cost no further words', async () => {
	const { engine, desk, pass } = newEngine()
	// The descriptions never arrive, so the three places of the press stay taken and six covers
	// wait.
	desk.writeText.mockImplementation(() => new Promise(() => {}))
	const input = { system: 'Describe', prompt: 'Mara', batch: 'press' }
	for (let count = 0; count < 9; count++) await engine.enqueue({ type: 'image_gen', origin: 'storyboard', input })
	await pass(SECOND)
	// Zero, because no cover has reached the vendor of pictures yet. Those being described are
	// taken back as well, and the places that this frees must not start further descriptions.
	expect(await engine.takeBack(() => true)).toBe(0)
	await pass(SECOND)
	expect(desk.writeText).toHaveBeenCalledTimes(3)
})

test('an order for a storyboard is looked at again once its vendor has time for it, as it is by then', async () => {
	const { engine, store, backend, desk, pass } = newEngine()
	const busy = new VendorRefusal('Too many', 'busy', MINUTE)
	backend.submit.mockRejectedValueOnce(busy)
	const order = (jobId: string) =>
		engine.enqueue({ type: 'video_gen', jobId, origin: 'storyboard', input: { prompt: jobId, imgIdx: 0 } })
	await order('first')
	await pass(SECOND)
	for (const later of ['second', 'third', 'fourth']) await order(later)
	await pass(SECOND)
	// Plays shots that are deleted while their orders wait for the vendor. The orders are judged
	// by their input at that time, not by what it was when they came in.
	for (const gone of ['second', 'third']) await store.update(gone, { input: { prompt: gone, imgIdx: null } })
	desk.whyUnwanted.mockImplementation(async ({ input }) => (input.imgIdx === null ? 'placeGone' : undefined))
	await pass(MINUTE)
	// The shots of the second and the third order are gone. Both are left out and don't delay the fourth.
	expect(backend.submit.mock.calls.map(([request]) => (request as { prompt: string }).prompt)).toEqual([
		'first',
		'first',
		'fourth',
	])
	expect(await store.get('second')).toMatchObject({ status: 'failed', error: expect.stringContaining('deleted') })
})

test('a film that waits for an account of one order at a time begins with the picture that its shot has by then', async () => {
	const { engine, backend, desk, pass } = newEngine()
	const turns: (() => void)[] = []
	const ordered = vi.fn()
	Object.assign(backend, { waitsItsTurn: true })
	backend.submit.mockImplementation(async (request, options) => {
		await new Promise<void>((start) => turns.push(start))
		await options!.begin!()
		ordered((request as { imageAssetUrl: string }).imageAssetUrl)
		return { vendorTaskId: 'task-1' }
	})
	await engine.enqueue({ type: 'video_gen', origin: 'storyboard', input: { imageAssetUrl: 'drawn.png' } })
	await pass(SECOND)
	desk.upToDate.mockImplementation(async (_type, input) => ({ ...input, imageAssetUrl: 'own.png' }))
	// The picture has changed since the order joined the line. `begin` therefore stops this turn
	// before anything is ordered, and the engine submits again with the new picture, which waits
	// for a second turn.
	turns[0]!()
	await pass(SECOND)
	turns[1]!()
	await pass(SECOND)
	// One film was ordered, and the picture that was current when it was first sent was not used.
	expect(ordered.mock.calls).toEqual([['own.png']])
})

test('whoever has an order for a storyboard tried again wants it for the shot as it is then', async () => {
	const { engine, store, backend, desk, pass } = newEngine()
	backend.submit.mockRejectedValueOnce(new Error('No credit'))
	const input = { prompt: 'A', shotMark: 'rain' }
	const { jobId } = await engine.enqueue({ type: 'video_gen', origin: 'storyboard', input })
	await pass(SECOND)
	// Unlike `upToDate`, which is asked while an order waits, `asOfNow` is asked at a retry. The
	// job is stored with the new input before it is queued, so the record shows what will be made.
	desk.asOfNow.mockResolvedValueOnce({ ...input, shotMark: 'snow' })
	await engine.retry(jobId)
	expect(await store.get(jobId)).toMatchObject({ status: 'queued', input: { shotMark: 'snow' } })
})
