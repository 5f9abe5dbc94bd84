import { MissingVendorError } from '#ai'
import { Failure, isOutage, isReason, type JobRecord, jobPhase, type ModelRef, reason } from '#shared'
import { explainUnseen } from '../providers/explainRefusal'
import { convertNext } from './convertFetched'
import { fetchIfDone } from './fetchMade'
import { addMade, remainingInput } from './madeSoFar'
import type { QueuedOrder } from './orderLines'
import { planNextPoll, pollDelayMs } from './planNextPoll'
import type { JobProcessor } from './processors/jobProcessor'
import { afterRefusal, noteTaken } from './refusedOrders'
import { LOST_TASK, type StepOutcome, type StepTools, UNORDERED, WITHOUT_TASK } from './stepTools'

/**
 * The provider and the model whose price the user has seen. `undefined` if the job names none. After a refusal the job
 * names another model, so the price was that of the first refused model.
 */
export function agreedMaker(
	{ providerId, modelId }: Pick<JobRecord, 'providerId' | 'modelId'>,
	{ refusedModels: [refused] }: Pick<StepTools, 'refusedModels'>,
): ModelRef | undefined {
	return providerId && modelId ? { providerId, modelId: refused?.modelId ?? modelId } : undefined
}

export async function submitJob(job: JobRecord, processor: JobProcessor, tools: StepTools): Promise<StepOutcome> {
	const { signal, now, lines, refusedModels, hold } = tools
	const { backend, providerId, modelId } = await processor.resolve(job.input, refusedModels, agreedMaker(job, tools))
	// A processor that knows no other model may return a refused one again. The job then fails with that refusal.
	const known = refusedModels.find((model) => model.modelId === modelId)
	if (known) throw known.refusal
	const order: QueuedOrder = { ...job, providerId, modelId }
	const obstacle = lines.obstacleFor(order)
	if (obstacle !== undefined) {
		await tools.write({ status: 'queued', providerId, modelId, error: obstacle, ...UNORDERED })
		await lines.waitForTurn(order, signal)
		// The step starts anew, because the user may have changed the storyboard or the settings meanwhile.
		return { patch: { status: 'queued' }, delayMs: 0 }
	}

	let hasBegun = false
	const begin = async () => {
		// Fails if the provider was switched off while the order waited for its account.
		if (!hasBegun && backend.waitsItsTurn) await processor.resolve(job.input, [], { providerId, modelId })
		if (!hasBegun) await tools.untilOrdersMayGo()
		const started = { status: 'active', startedAt: now(), providerId, modelId, progress: 5, error: undefined } as const
		hasBegun ||= await tools.write({ ...started, ...UNORDERED })
		// Throws so that the cancelled order isn't sent.
		if (!hasBegun || signal.aborted) throw new Error(`Job "${job.id}" was cancelled`)
	}
	try {
		const request = await processor.buildReq(remainingInput(job))
		signal.throwIfAborted()
		// `buildReq` may take minutes. If the app is killed meanwhile, the job is ordered by its next run, because it
		// hasn't begun.
		if (!backend.waitsItsTurn) await begin()
		const { vendorTaskId, ended } = await backend.submit(request, { signal, begin, hold })
		// `begin` wasn't called if the order failed before its turn. The job has to become active all the same.
		if (!hasBegun) await begin()
		if (!vendorTaskId) throw new Failure(reason('noTask', { provider: providerId }))
		// If `ended` is set, the order is carried out in this process, and the vendor may still refuse it.
		if (!ended) await noteTaken(order, tools)
		return {
			patch: { vendorTaskId, firstSubmitAt: now(), pollCount: 0, consecutiveTransient: 0 },
			delayMs: pollDelayMs(0),
			ended,
		}
	} catch (error) {
		const outcome = await afterRefusal(order, error, tools)
		if (!outcome) throw error
		return outcome
	}
}

export async function pollJob(
	job: JobRecord & { vendorTaskId: string },
	processor: JobProcessor,
	tools: StepTools,
): Promise<StepOutcome> {
	const { now } = tools
	const { providerId, modelId } = job
	const isRetried = jobPhase(job) === 'reclaiming'
	// Asks the provider that took the job, because the settings may name another one for such tasks by now.
	const vendor = await processor.resolve({ ...job.input, providerId, model: modelId }).catch((error) => {
		// A retry orders nothing new if its vendor may be back later, when the plugin is loaded or the keychain is open.
		const isAway = error instanceof MissingVendorError ? !tools.isPluginGone : isReason(error, 'keyLocked')
		if (!isRetried || isAway) throw error
	})
	const answer = vendor && (await fetchIfDone(job.vendorTaskId, vendor.backend, tools))
	// A retry gets the result that was paid for. If its vendor can't be asked or has lost the result, a new order goes to
	// the provider that serves now. If the loss is news, the job fails first, and the next retry shows a price.
	if (!answer || (isRetried && answer.task === 'lost' && job.firstSubmitAt === 0))
		return submitJob({ ...job, providerId: undefined, modelId: undefined }, processor, tools)
	const refusal = await afterRefusal(job, answer.error, tools)
	if (refusal) return refusal
	if (answer.status === 'running' || (answer.made && !answer.made.refused)) await noteTaken(job, tools)

	const pollCount = (job.pollCount ?? 0) + 1
	// Outages and other errors are counted separately, so the count starts anew when one kind follows the other.
	const before = isOutage(answer.message) === isOutage(job.error) ? (job.consecutiveTransient ?? 0) : 0
	const consecutiveTransient = answer.status === 'transient_error' ? before + 1 : 0
	const elapsedMs = now() - (job.firstSubmitAt ?? now())
	const decision = planNextPoll({ ...answer, pollCount, consecutiveTransient, elapsedMs })
	switch (decision.kind) {
		case 'complete': {
			const made = answer.made!
			const costUsd = made.costUsd ?? (await tools.costOfMade(job, made.assets.length + (made.lost ?? 0)))
			const outcome = addMade({ ...job, pollCount }, { ...made, costUsd }, tools)
			return made.isHevc && outcome.patch.status === 'completed' ? convertNext(outcome) : outcome
		}
		case 'fail': {
			const isVerdict = answer.status === 'failed' && !answer.task
			const why = decision.reason
			const error = answer.task === 'unseen' ? await explainUnseen(why, providerId!) : why
			const left = isVerdict ? WITHOUT_TASK : answer.task === 'lost' && LOST_TASK
			return { patch: { status: 'failed', pollCount, error, ...left }, cause: answer.error }
		}
		case 'requeue': {
			const progress = Math.min(95, answer.progress ?? job.progress + 5)
			const outage = answer.status === 'transient_error' && isOutage(answer.message) ? answer.message : undefined
			// Only a message about an outage is cleared here. Others stay until the user has done what they ask for.
			const told = (outage || isOutage(job.error)) && { error: outage }
			return {
				patch: { status: 'active', pollCount, consecutiveTransient, progress, ...told },
				delayMs: decision.delayMs,
			}
		}
	}
}
