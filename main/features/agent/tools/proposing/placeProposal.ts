import { errorText, Failure, reason } from '#shared'
import { jobEngine } from '../../../jobs/jobEngine'
import type { JobInput } from '../../../jobs/jobInput'
import { quoteRoutedCost } from '../../../jobs/quoteRoutedCost'
import { proposePlan } from '../../plans/canvasPlans'
import type { OrderedJob, Proposal } from '../agentTool'
import type { Modality } from './generationInput'

export interface Placing {
	canvasId: string
	sessionId?: string
	signal: AbortSignal
	/** Counts the cost of all that is ordered, and gives the way to take that back; throws when it is too much. */
	reserve(costUsd: number): () => void
	/** Can anybody still agree to the plan? */
	isOver(): boolean
	/** A generation has begun, or will once others have ended. */
	onOrdered?(job: OrderedJob): void
}

/** Begins what the proposal generates and holds it for the person's consent: all of it or nothing. */
export async function placeProposal(proposal: Proposal, placing: Placing): Promise<string> {
	const { ops, summary, tempIds, orders = [], chains = [] } = proposal
	const { canvasId, sessionId, signal, isOver } = placing
	const costUsd = await priceOf([...orders, ...chains.map(({ jobType: type, input }) => ({ type, input }))])
	const release = placing.reserve(costUsd)
	const begun: string[] = []
	try {
		for (const order of orders) {
			signal.throwIfAborted()
			await jobEngine.enqueue({ ...order, origin: 'agent', sessionId })
			begun.push(order.jobId)
			placing.onOrdered?.(order)
		}
		signal.throwIfAborted()
		if (isOver()) throw new Failure(reason('agentGone'))
		const outside = sessionId === undefined ? { outside: true as const } : {}
		for (const { jobId, jobType: type, nodeId } of chains) placing.onOrdered?.({ jobId, type, nodeId })
		return proposePlan({ canvasId, sessionId, ops, summary, tempIds, jobIds: begun, chains, costUsd, ...outside })
	} catch (error) {
		release()
		// Nobody will ever see what they make.
		for (const jobId of begun) void jobEngine.cancel(jobId).catch((cause) => console.error('[agent]', errorText(cause)))
		throw error
	}
}

/** Models without a known price count nothing. */
async function priceOf(jobs: { type: string; input: JobInput }[]): Promise<number> {
	const quotes = await Promise.all(jobs.map(({ type, input }) => quoteRoutedCost(type as `${Modality}_gen`, input)))
	return quotes.reduce((sum, quote) => sum + (quote.priced ? quote.costUsd : 0), 0)
}
