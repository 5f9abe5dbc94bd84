import { MissingVendorError } from '#ai'
import {
	errorText,
	Failure,
	fewAtOnce,
	hasEnded,
	type JobRecord,
	jobPhase,
	type ModelRef,
	newUuid,
	reason,
	reasonText,
	sentenceOf,
	type Why,
	whyOf,
} from '#shared'
import { reportToErrorHook } from '../../core/errorHook'
import type { RefusedModel } from '../providers/findServing'
import { createBatchTurns } from './batchTurns'
import { withFilesMadeSince } from './chains/withFilesMadeSince'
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
/** How many tasks `inTurn` runs at the same time. Each fetches a result, which may be large. */
const FETCHED_AT_ONCE = 4
/** How long `finish` waits at most. The user may have closed the app to switch the computer off. */
const LAST_WAIT_MS = 60_000
const LOOK_EVERY_MS = 200
const CANCELLED = { status: 'failed', error: reasonText('cancelled'), ...WITHOUT_TASK } as const

export interface JobEngineDeps<Timer>
	extends Pick<StepTools, 'now' | 'storeAsset' | 'replaceModel' | 'costOfMade'>,
		Pick<WaitOptions, 'mayVendorsCome'> {
	store: Pick<JobStore, 'get' | 'list' | 'create' | 'update' | 'unfinished'>
	/** The processor of each job type. Plugins add and remove some while the app runs. */
	processors: ReadonlyMap<string, JobProcessor>
	convertFilm: FilmConverter
	/** Whether the node is still on a canvas, or in a plan of an agent. */
	hasPlace(nodeId: string): Promise<boolean>
	schedule(callback: () => void, delayMs: number): Timer
	cancelSchedule(timer: Timer): void
	/** Tells the windows that the user has to sign in at the web site of this provider. */
	announceNeedsLogin(providerId: string, jobId: string): void
	storyboardDesk(): StoryboardDesk
}

export interface EnqueueRequest {
	/** The id that the job gets, if the caller has to know it beforehand. `enqueue` throws if a job has it already. */
	jobId?: string
	type: string
	input: JobInput
	/** The provider and the model that were found when the user ordered. If `undefined`, `enqueue` looks for them. */
	maker?: ModelRef
	nodeId?: string
	origin?: string
	sessionId?: string
}

export type JobEngine = ReturnType<typeof createJobEngine>
type SettledListener = (job: JobRecord) => void

/** What the app keeps only in memory about an unfinished job. A restart loses this; the job's row has the rest. */
interface Run<Timer> extends WaitingRun {
	abort: AbortController
	timer?: Timer
	isStepping?: boolean
	refusedModels: RefusedModel[]
	/**
	 * The order is being sent, or is carried out in this process. If the app ended now, its result would be lost, though
	 * it may have been paid for.
	 */
	endsWithApp?: boolean
	/**
	 * The job's node existed when this attempt began. Only then does a missing node mean that the user has deleted it.
	 * Callers may also name nodes that never were on a canvas, and the user may retry the job of a deleted node.
	 */
	hadNode?: boolean | Promise<boolean>
	/**
	 * The data folder is a copy, and an app with the original may have the same job. So this app doesn't order it, and
	 * only fetches the result of an order that a vendor has taken.
	 */
	isCopy?: boolean
}

interface SettleOptions extends Pick<StepOutcome, 'cause' | 'onWritten'> {
	signal?: AbortSignal
	mayEnd?(stored: JobRecord): boolean
}

/** The job's order is still to be sent, or to be sent again after a refusal. */
export const isUnordered = (job: JobRecord): boolean => ['queued', 'delayed'].includes(jobPhase(job))

/**
 * The node without which the job's order isn't wanted any more. A storyboard's order has none, because its result belongs
 * to the project.
 */
const neededNode = ({ nodeId, origin }: JobRecord): string | undefined => (origin === 'storyboard' ? undefined : nodeId)

/** Sends queued jobs to their vendors, asks for the results, and stores them. */
export function createJobEngine<Timer>(deps: JobEngineDeps<Timer>) {
	const { store, now, schedule, replaceModel, costOfMade } = deps
	const lines = createOrderLines(schedule)
	const turns = createBatchTurns()
	const vendorWait = createVendorWait(deps)
	const inTurn = fewAtOnce(FETCHED_AT_ONCE)
	const runs = new Map<string, Run<Timer>>()
	const settledListeners = new Set<SettledListener>()
	/** The ids of jobs that were cancelled before they were stored, because preparing an order may take a while. */
	const unwanted = new Set<string>()
	/** Set while the app is about to end. `untilOrdersMayGo` waits for this promise. */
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

	async function hasNode(job: JobRecord): Promise<boolean> {
		const nodeId = neededNode(job)
		return nodeId !== undefined && (await deps.hasPlace(nodeId))
	}

	/** Changes the job if `mayChange` allows it. By default, the job must not have ended or been retried meanwhile. */
	const change = (
		job: JobRecord,
		patch: Partial<JobRecord>,
		signal?: AbortSignal,
		mayChange: (stored: JobRecord) => boolean = duringAttemptOf(job),
	) => untilWritten(() => store.update(job.id, patch, mayChange), { signal, schedule })

	/** Runs the job's next step. For example, it sends the order, or asks the vendor how far it is. */
	async function tick(jobId: string): Promise<void> {
		const run = runOf(jobId)
		const job = await store.get(jobId)
		if (!job || hasEnded(job)) return endRun(jobId)
		if (run.isStepping) return
		run.isStepping = true
		run.hadNode ??= hasNode(job)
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
			// Errors of a cancelled job are ignored, because `cancel` and `takeBack` store how it ended.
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
		// The vendor may have taken the order before the app closed, so the job fails. Another order could cost twice.
		if (jobPhase(job) === 'ordering') throw new Failure(reason('appClosed'))
		const processor = deps.processors.get(job.type)
		if (!processor) throw new MissingVendorError(reason('noProcessor', { type: job.type }))
		const hold = async (why?: Why) => {
			// `change` repeats failed writes, so it only rejects if the job was cancelled. This step no longer matters then.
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
				do {
					await pause
					if ((await run.hadNode) && !(await hasNode(job))) throw new Failure(reason('cancelled'))
				} while (pause)
				run.endsWithApp = true
			},
		}
		if (vendorTaskId) return pollJob({ ...job, vendorTaskId }, processor, tools)
		if (job.origin !== 'storyboard') return submitJob(job, processor, tools)
		await turns.take(job, signal)
		// The job is read again, because the slot that its picture is for may have been moved or deleted meanwhile.
		const read = async () => (await store.get(job.id)) ?? job
		return submitForStoryboard(read, processor, tools, deps.storyboardDesk())
	}

	/** Stores the outcome of a step. Then it schedules the job's next step, or ends the job. */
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
		// Once the failure is stored, the job may have been retried already. That new run must not be ended here.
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

	/**
	 * Restarts a job if `mayStart` allows it, and returns whether it did. By default the job must have ended, because a
	 * second run at the same time would cost again.
	 */
	async function restart(
		jobId: string,
		patchOf: (job: JobRecord) => Partial<JobRecord>,
		mayStart = hasEnded,
	): Promise<boolean> {
		const job = await store.get(jobId)
		if (!job) throw new Failure(reason('jobGone', { id: jobId }))
		if (!mayStart(job)) return false
		// Without a processor the job would fail again, and the reason why it failed before would be lost.
		const processor = deps.processors.get(job.type)
		if (!processor) throw new Failure(reason('noProcessor', { type: job.type }))
		const cleared = { error: undefined, finishedAt: undefined }
		const counts = { progress: 0, pollCount: 0, consecutiveTransient: 0, attempts: job.attempts + 1 }
		const { input: wanted = job.input, ...changes } = patchOf(job)
		const asked = await withFilesMadeSince(job.type, wanted, store)
		const input = job.origin === 'storyboard' ? await deps.storyboardDesk().asOfNow(asked) : asked
		// The provider is found anew, unless the vendor of the last try may still have the result.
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

	/** Ends the job if it was cancelled before it was stored, and returns whether it was. */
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

		/** Stores a job as failed without starting it, so that the node or the caller that waits for it learns why. */
		async giveUp(request: EnqueueRequest, error: string): Promise<void> {
			tellListeners(await store.create({ ...newJob(request), status: 'failed', error, finishedAt: now() }))
		},

		/**
		 * Retries a failed job. If the vendor may still have the result, it is asked for that, with a new time limit.
		 * Otherwise a new order is sent. A job that hasn't failed is left alone, so a double click doesn't cost twice.
		 */
		async retry(jobId: string): Promise<void> {
			const patchOf = (job: JobRecord) =>
				// A `firstSubmitAt` of 0 stays, because the user has seen the price of a new order.
				jobPhase(job) === 'reclaimable' ? { firstSubmitAt: job.firstSubmitAt && now() } : UNORDERED
			await restart(jobId, patchOf, ({ status }) => status === 'failed')
		},

		/**
		 * Restarts an ended job with another input. `typedPrompt` is removed, because it is the text that the user wrote
		 * for the earlier prompt.
		 */
		async retryWithInput(jobId: string, { typedPrompt: _, ...input }: JobInput): Promise<void> {
			const patch = { input, result: undefined, costUsd: undefined, ...UNORDERED }
			if (!(await restart(jobId, () => patch))) throw new Failure(reason('jobRunning', { id: jobId }))
		},

		/** Ends the job without telling the vendor. Files that have arrived are kept, but no others are fetched. */
		async cancel(jobId: string): Promise<void> {
			const run = runs.get(jobId)
			const job = await store.get(jobId)
			if (!job) unwanted.add(jobId)
			const settling = job && settle(job, keepMade(job, { patch: CANCELLED }).patch)
			run?.abort.abort()
			await settling
		},

		/** Cancels these jobs if their orders are still to be sent. Returns how many of the jobs go on. */
		async takeBack(isMeant: (job: JobRecord) => boolean): Promise<number> {
			const meant = (await store.unfinished()).filter(isMeant)
			turns.leave(meant.map(({ id }) => id))
			const isLeft = await Promise.all(
				meant.map(async (job) => {
					const run = runs.get(job.id)
					// `mayEnd` checks the stored job again, because its order may just have been sent.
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
		 * Continues the unfinished jobs of earlier runs of the app once `unlocked` resolves, because the keychain may still
		 * be locked. In a copy of the data folder (`isCopy`) these jobs order nothing, because an app with the original may
		 * do that. Call this before new jobs can start.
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
				const run = runOf(job.id)
				run.isCopy = isCopy
				// After a restart the app doesn't know whether a missing node ever existed, so it counts as deleted.
				run.hadNode = neededNode(job) !== undefined
				// The caller that waited for this image ended with the earlier run of the app, so the image isn't made any
				// more.
				if (job.origin === 'caller' && isUnordered(job))
					await settle(job, { status: 'failed', error: reasonText('appClosed') })
				else scheduleTick(job.id, RECOVERY_DELAY_MS)
			}
		},

		/**
		 * Call this when the app is about to end. Waits up to a minute for results that would be lost. New orders are left
		 * for the next run of the app, unless `stays` fires because this run goes on.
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
