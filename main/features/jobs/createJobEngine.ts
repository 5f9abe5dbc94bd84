import { MissingVendorError } from '#ai'
import {
	errorText,
	Failure,
	hasEnded,
	type JobRecord,
	jobPhase,
	type ModelRef,
	newUuid,
	reason,
	reasonText,
	sentenceOf,
	takeOutPending,
	tasksInTurn,
	type Why,
	whyOf,
} from '#shared'
import { reportToErrorHook } from '../../core/errorHook'
import type { RefusedModel } from '../providers/findServing'
import { createBatchTurns } from './batchTurns'
import { convertFetched, type FilmConverter, fetchedOf } from './convertFetched'
import { duringAttemptOf } from './jobAttempt'
import type { JobInput } from './jobInput'
import { pollJob, submitJob } from './jobSteps'
import type { JobStore } from './jobStore'
import { keepMade } from './madeSoFar'
import { createOrderLines } from './orderLines'
import { findMakerNow, type JobProcessor } from './processors/jobProcessor'
import { type StepOutcome, type StepTools, UNORDERED, WITHOUT_TASK } from './stepTools'
import { type StoryboardDesk, submitForStoryboard } from './storyboardDesk'
import { untilWritten } from './untilWritten'
import { createVendorWait, type WaitingRun, type WaitOptions } from './vendorWait'
import { writeJobPrompt } from './writeJobPrompt'

const RECOVERY_DELAY_MS = 1000
/** Results may be large. */
const FETCHED_AT_ONCE = 4
/** People have closed the app, and may want to switch the computer off. */
const LAST_WAIT_MS = 60_000
const LOOK_EVERY_MS = 200
const CANCELLED = { status: 'failed', error: reasonText('cancelled'), ...WITHOUT_TASK } as const

export interface JobEngineDeps<Timer>
	extends Pick<StepTools, 'now' | 'storeAsset' | 'replaceModel' | 'costOfMade'>,
		Pick<WaitOptions, 'mayVendorsCome'> {
	store: Pick<JobStore, 'get' | 'create' | 'update' | 'unfinished'>
	/** By job type; read at each step. */
	processors: ReadonlyMap<string, JobProcessor>
	convertFilm: FilmConverter
	schedule(callback: () => void, delayMs: number): Timer
	cancelSchedule(timer: Timer): void
	/** A provider without an API needs somebody to sign in. */
	announceNeedsLogin(providerId: string, jobId: string): void
	storyboardDesk(): StoryboardDesk
}

export interface EnqueueRequest {
	/** For who must know it beforehand; a known one is refused. */
	jobId?: string
	type: string
	input: JobInput
	/** The provider and the model that were found when the user ordered. `undefined`: they are found now. */
	maker?: ModelRef
	nodeId?: string
	origin?: string
	sessionId?: string
}

export type JobEngine = ReturnType<typeof createJobEngine>
type SettledListener = (job: JobRecord) => void

/** What a restart loses of a job's run; everything else is in its row. */
interface Run<Timer> extends WaitingRun {
	abort: AbortController
	timer?: Timer
	isStepping?: boolean
	refusedModels: RefusedModel[]
	/** It is paid for, and no later run of the app could ask anybody for it. */
	endsWithApp?: boolean
	/** The original of this data folder has the same job, so this app only fetches what the vendor has taken. */
	isCopy?: boolean
}

interface SettleOptions extends Pick<StepOutcome, 'cause' | 'onWritten'> {
	signal?: AbortSignal
	mayEnd?(stored: JobRecord): boolean
}

/** Nobody has been asked for it. */
const isUnordered = (job: JobRecord): boolean => ['queued', 'delayed'].includes(jobPhase(job))

/** Submits each queued job to its vendor, asks for the result at widening intervals, and stores it. */
export function createJobEngine<Timer>(deps: JobEngineDeps<Timer>) {
	const { store, now, schedule, replaceModel, costOfMade } = deps
	const lines = createOrderLines(schedule)
	const turns = createBatchTurns()
	const vendorWait = createVendorWait(deps)
	const inTurn = tasksInTurn(FETCHED_AT_ONCE)
	const runs = new Map<string, Run<Timer>>()
	const settledListeners = new Set<SettledListener>()
	/** Cancelled before they were there: whoever orders one may look up other things first. */
	const unwanted = new Set<string>()
	/** While it is there, nothing new is ordered. */
	let pause: Promise<void> | undefined

	function runOf(jobId: string): Run<Timer> {
		const run = runs.get(jobId) ?? { abort: new AbortController(), refusedModels: [] }
		runs.set(jobId, run)
		return run
	}

	function endRun(jobId: string): void {
		const timer = runs.get(jobId)?.timer
		if (timer !== undefined) deps.cancelSchedule(timer)
		runs.delete(jobId)
		turns.end(jobId)
		lines.end(jobId)
	}

	function scheduleTick(jobId: string, delayMs: number): void {
		const run = runOf(jobId)
		if (run.timer !== undefined) deps.cancelSchedule(run.timer)
		run.timer = deps.schedule(() => {
			run.timer = undefined
			if (runs.get(jobId) === run) tick(jobId).catch((error) => reportToErrorHook(error, 'jobs.tick'))
		}, delayMs)
	}

	/** Changes the job, unless it was cancelled or started anew meanwhile. */
	const change = (
		job: JobRecord,
		patch: Partial<JobRecord>,
		signal?: AbortSignal,
		mayChange: (stored: JobRecord) => boolean = duringAttemptOf(job),
	) => untilWritten(() => store.update(job.id, patch, mayChange), { signal, schedule })

	/** One step of the job: it is submitted, or its vendor is asked how far it is. */
	async function tick(jobId: string): Promise<void> {
		const run = runOf(jobId)
		const job = await store.get(jobId)
		if (!job || hasEnded(job)) return endRun(jobId)
		if (run.isStepping) return
		run.isStepping = true
		const { signal } = run.abort
		try {
			const outcome = await vendorWait
				.during(job, run, () => step(job, run))
				.catch((error) => ({
					patch: { status: 'failed' as const, error: errorText(error) },
					cause: error,
				}))
			await advance(job, keepMade(job, outcome), signal)
		} catch (error) {
			// Whoever has cancelled the job says so in its row.
			if (!signal.aborted) throw error
		} finally {
			run.isStepping = false
		}
	}

	async function step(job: JobRecord, run: Run<Timer>): Promise<StepOutcome> {
		const { vendorTaskId } = job
		const { refusedModels, abort } = run
		const { signal } = abort
		const fetched = fetchedOf(job)
		if (fetched) return convertFetched(fetched, deps.convertFilm, signal)
		// The vendor may have taken the order before the app closed: sent again, it could be paid twice.
		if (jobPhase(job) === 'ordering') throw new Failure(reason('appClosed'))
		const processor = deps.processors.get(job.type)
		if (!processor) throw new MissingVendorError(reason('noProcessor', { type: job.type }))
		const hold = async (why?: Why) => {
			// Who isn't told waits all the same.
			await change(job, { error: why && sentenceOf(why) }, signal).catch(() => {})
		}
		const tools: StepTools = {
			signal,
			now,
			lines,
			refusedModels,
			replaceModel,
			costOfMade,
			inTurn,
			isPluginGone: await vendorWait.isOver(job, run),
			async storeAsset(bytes, mimeType) {
				let told: Promise<void> | undefined
				const onFailure = (error: unknown) => {
					told = hold(whyOf(error))
				}
				const asset = await untilWritten(() => deps.storeAsset(bytes, mimeType), { signal, schedule, onFailure })
				await told?.then(() => hold())
				return asset
			},
			write: async (patch) => (await change(job, patch, signal)) !== undefined,
			hold,
			async untilOrdersMayGo() {
				if (run.isCopy) throw new Failure(reason('folderCopied'))
				while (pause) await pause
				run.endsWithApp = true
			},
		}
		if (vendorTaskId) return pollJob({ ...job, vendorTaskId }, processor, tools)
		if (job.origin !== 'storyboard') return submitJob(job, processor, tools)
		await turns.take(job, signal)
		// Its slot may have been moved or deleted meanwhile.
		const read = async () => (await store.get(job.id)) ?? job
		return submitForStoryboard(read, processor, tools, deps.storyboardDesk())
	}

	/** Writes what a step has come to. */
	async function advance(job: JobRecord, outcome: StepOutcome, signal: AbortSignal): Promise<void> {
		const { patch, delayMs, ended, cause, onWritten } = outcome
		if (delayMs === undefined) return settle(job, patch, { cause, signal, onWritten })
		if (!(await change(job, patch, signal))) return
		scheduleTick(job.id, delayMs)
		const run = runOf(job.id)
		if (patch.status === 'queued' || (patch.vendorTaskId && !ended)) run.endsWithApp = false
		void ended?.then(() => runs.get(job.id) === run && scheduleTick(job.id, 0))
	}

	async function settle(
		job: JobRecord,
		patch: Partial<JobRecord>,
		{ cause, signal, mayEnd, onWritten }: SettleOptions = {},
	): Promise<void> {
		const run = runs.get(job.id)
		const settled = await change(job, { ...patch, finishedAt: now() }, signal, mayEnd)
		if (!settled) return
		// Whoever has read that it failed may have started it anew by now.
		if (runs.get(job.id) === run) endRun(job.id)
		if (cause instanceof Error && cause.name === 'MissingProviderAccountError') {
			deps.announceNeedsLogin((cause as Error & { providerId: string }).providerId, job.id)
		}
		tellListeners(settled)
		await onWritten?.()
	}

	function tellListeners(settled: JobRecord): void {
		for (const listener of [...settledListeners]) {
			try {
				listener(settled)
			} catch (error) {
				console.error('[jobs] settled listener failed:', error)
			}
		}
	}

	/** Says whether it did: a job that has not ended runs on, as a second run would be paid too. */
	async function restart(
		jobId: string,
		patchOf: (job: JobRecord) => Partial<JobRecord>,
		mayStart = hasEnded,
	): Promise<boolean> {
		const job = await store.get(jobId)
		if (!job) throw new Failure(reason('jobGone', { id: jobId }))
		if (!mayStart(job)) return false
		// It would only lose the reason why it failed.
		const processor = deps.processors.get(job.type)
		if (!processor) throw new Failure(reason('noProcessor', { type: job.type }))
		const cleared = { error: undefined, finishedAt: undefined }
		const counts = { progress: 0, pollCount: 0, consecutiveTransient: 0, attempts: job.attempts + 1 }
		const { input: asked = job.input, ...changes } = patchOf(job)
		// It has waited for a picture in vain, and would be made without it.
		if (takeOutPending(asked).slots.length > 0) throw new Failure(reason('sourceNotMade'))
		const input = job.origin === 'storyboard' ? await deps.storyboardDesk().asOfNow(asked) : asked
		// Another try is a new order, so its provider is found anew. A vendor that may still have the result is asked for that.
		const isReclaimed = changes.firstSubmitAt !== undefined
		const { providerId, modelId } = isReclaimed ? job : ((await findMakerNow(processor, input)) ?? {})
		const maker = { providerId, modelId }
		const patch = { status: 'queued', ...cleared, ...counts, ...changes, ...maker, input } as const
		if (!(await store.update(jobId, patch, ({ attempts }) => attempts === job.attempts))) return false
		endRun(jobId)
		scheduleTick(jobId, 0)
		return true
	}

	const newJob = ({ jobId, type, input, maker, nodeId, origin, sessionId }: EnqueueRequest): JobRecord => ({
		id: jobId ?? newUuid(),
		type,
		status: 'queued',
		progress: 0,
		input,
		providerId: maker?.providerId,
		modelId: maker?.modelId,
		nodeId,
		origin: origin || undefined,
		sessionId: sessionId || undefined,
		attempts: 0,
		createdAt: now(),
	})

	/** Says whether the job was cancelled before it was there. */
	const endIfUnwanted = async (job: JobRecord): Promise<boolean> =>
		unwanted.delete(job.id) && (await settle(job, CANCELLED).then(() => true))

	return {
		endIfUnwanted,

		async enqueue(request: EnqueueRequest): Promise<{ jobId: string }> {
			const maker = request.maker ?? (await findMakerNow(deps.processors.get(request.type), request.input))
			const job = newJob({ ...request, maker })
			const isWritten = job.input.system === undefined
			const input = isWritten ? await writeJobPrompt(job.type, job.input) : job.input
			const created = await store.create({ ...job, input })
			if (!(await endIfUnwanted(created))) scheduleTick(job.id, 0)
			return { jobId: job.id }
		},

		/** Leaves a job that has failed before it could begin, for whoever waits for it. */
		async giveUp(request: EnqueueRequest, error: string): Promise<void> {
			tellListeners(await store.create({ ...newJob(request), status: 'failed', error, finishedAt: now() }))
		},

		/**
		 * Asks for the task that the vendor still has, with new time for it; where it has none, orders anew. What has ended well
		 * by then stays: who presses twice would pay twice.
		 */
		async retry(jobId: string): Promise<void> {
			const patchOf = (job: JobRecord) => (jobPhase(job) === 'reclaimable' ? { firstSubmitAt: now() } : UNORDERED)
			await restart(jobId, patchOf, ({ status }) => status === 'failed')
		},

		/** The new input is taken as it is: skills don't rewrite it, and nobody has typed it for a node. */
		async retryWithInput(jobId: string, { typedPrompt: _, ...input }: JobInput): Promise<void> {
			const patch = { input, result: undefined, costUsd: undefined, ...UNORDERED }
			if (!(await restart(jobId, () => patch))) throw new Failure(reason('jobRunning', { id: jobId }))
		},

		/** The vendor hears nothing of it; what it still makes is never fetched. What has come by then counts. */
		async cancel(jobId: string): Promise<void> {
			const run = runs.get(jobId)
			const job = await store.get(jobId)
			if (!job) unwanted.add(jobId)
			const settling = job && settle(job, keepMade(job, { patch: CANCELLED }).patch)
			run?.abort.abort()
			await settling
		},

		/** Takes back what nobody has been asked for yet; answers how many of the others are on their way. */
		async takeBack(isMeant: (job: JobRecord) => boolean): Promise<number> {
			const meant = (await store.unfinished()).filter(isMeant)
			turns.leave(meant.map(({ id }) => id))
			const isLeft = await Promise.all(
				meant.map(async (job) => {
					const run = runs.get(job.id)
					// Looked at once more as it ends: its order may be going out.
					await settle(job, keepMade(job, { patch: CANCELLED }).patch, { mayEnd: isUnordered })
					const stored = await store.get(job.id)
					if (stored && !hasEnded(stored)) return true
					run?.abort.abort()
					return false
				}),
			)
			return isLeft.filter(Boolean).length
		},

		/**
		 * Goes on with what earlier runs of the app have left, once the keys can be read. In a copy of the data folder
		 * (`isCopy`) nothing is ordered: the app that has the original does that. Call it before anybody can start a job.
		 */
		async recover(unlocked?: Promise<void>, { isCopy = false } = {}): Promise<void> {
			const unfinished = await store.unfinished()
			await unlocked
			vendorWait.begin()
			for (const job of unfinished.reverse()) {
				if (!isUnordered(job)) turns.resume(job)
				if (isCopy && isUnordered(job)) {
					await settle(job, keepMade(job, { patch: { status: 'failed', error: reasonText('folderCopied') } }).patch)
					continue
				}
				runOf(job.id).isCopy = isCopy
				// Who has asked for it is gone, and asks again.
				if (job.origin === 'caller' && isUnordered(job))
					await settle(job, { status: 'failed', error: reasonText('appClosed') })
				else scheduleTick(job.id, RECOVERY_DELAY_MS)
			}
		},

		/**
		 * For an app that is about to end: waits for what would end with it, but not for long. Until it is known that the app
		 * stays, nothing new is ordered: that is for its next run.
		 */
		async finish(stays: AbortSignal): Promise<void> {
			if (stays.aborted) return
			const known = new Promise((resolve) => stays.addEventListener('abort', resolve, { once: true }))
			const own = Promise.all([pause, known]).then(() => {
				if (pause === own) pause = undefined
			})
			pause = own
			const isAwaited = () => !stays.aborted && [...runs.values()].some(({ endsWithApp }) => endsWithApp)
			for (let waitedMs = 0; waitedMs < LAST_WAIT_MS && isAwaited(); waitedMs += LOOK_EVERY_MS) {
				await new Promise<void>((resolve) => void schedule(resolve, LOOK_EVERY_MS))
			}
		},

		tick,

		onSettled(listener: SettledListener): () => void {
			settledListeners.add(listener)
			return () => void settledListeners.delete(listener)
		},
	}
}
