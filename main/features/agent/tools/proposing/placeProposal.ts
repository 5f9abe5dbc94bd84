import { Failure, type OrderSummary, type OutsideAgent, reason } from '#shared'
import { readBoardFile } from '../../../canvas/store'
import { findMakerOf } from '../../../jobs/chains/orderJob'
import { requestOf } from '../../../jobs/chains/pendingChains'
import { jobEngine } from '../../../jobs/jobEngine'
import { type JobInput, numberOf } from '../../../jobs/jobInput'
import { quoteRoutedCost } from '../../../jobs/quoteRoutedCost'
import { cancelUnwanted, proposePlan } from '../../plans/canvasPlans'
import { onOrder } from '../../plans/heldPlans'
import type { OrderedJob, Proposal } from '../agentTool'
import type { Modality } from './generationInput'
import { withoutWebMedia } from './withoutWebMedia'

export interface Placing {
	canvasId: string
	sessionId?: string
	outside?: OutsideAgent
	signal: AbortSignal
	/** Whether auto-approve is on. */
	autoApproves?(): boolean
	/** Asks the user, if needed, before anything is ordered, and throws if they refuse. */
	askLeave?(order: OrderSummary): Promise<void>
	/** Whether the session has ended. A plan can't be proposed any more then. */
	isOver(): boolean
	/** Called for each generation that has begun or waits for other jobs. */
	onOrdered?(job: OrderedJob): void
}

/** Orders the proposal's generations and proposes the plan to the user. If a step fails, the jobs are cancelled. */
export async function placeProposal(proposal: Proposal, placing: Placing): Promise<string> {
	const { summary, tempIds } = proposal
	const { canvasId, sessionId, outside, signal, isOver } = placing
	const { ops, ...asked } = withoutWebMedia(proposal, await readBoardFile(canvasId))
	// The user agrees to the price of a certain provider, so the providers are chosen before the question.
	const [orders, chains] = await Promise.all([
		Promise.all(asked.orders.map(async (order) => ({ ...order, maker: await findMakerOf(order) }))),
		Promise.all(asked.chains.map(async (chain) => ({ ...chain, maker: await findMakerOf(requestOf(chain)) }))),
	])
	const later = chains.map(requestOf)
	const summaries = await Promise.all([[...orders, ...later], orders, later].map(summarizeOrder))
	const [all, order, laterOrder] = summaries
	// Usually the user is asked here, before anything is ordered. If all generations begin only after the plan is
	// applied, the plan's card asks instead, unless auto-approve applies the plan without a click on the card.
	const isUnasked = order === undefined && !placing.autoApproves?.()
	const begun: string[] = []
	try {
		if (all && !isUnasked) await placing.askLeave?.(all)
		for (const { jobId, nodeId } of orders) onOrder.set(jobId, { canvasId, nodeId })
		for (const job of orders) {
			signal.throwIfAborted()
			await jobEngine.enqueue({ ...job, origin: 'agent', sessionId })
			begun.push(job.jobId)
			placing.onOrdered?.(job)
		}
		signal.throwIfAborted()
		if (isOver()) throw new Failure(reason('agentGone'))
		for (const { jobId, jobType: type, nodeId } of chains) placing.onOrdered?.({ jobId, type, nodeId })
		const plan = { canvasId, sessionId, outside, ops, summary, tempIds, jobIds: begun, chains }
		return proposePlan({ ...plan, order, laterOrder, ...(laterOrder && isUnasked && { isUnasked }) })
	} catch (error) {
		cancelUnwanted(begun)
		throw error
	} finally {
		for (const { jobId } of orders) onOrder.delete(jobId)
	}
}

/** What the jobs make, and for how much; `undefined` without jobs. */
async function summarizeOrder(jobs: { type: string; input: JobInput }[]): Promise<OrderSummary | undefined> {
	if (jobs.length === 0) return undefined
	const quotes = await Promise.all(jobs.map(({ type, input }) => quoteRoutedCost(type as `${Modality}_gen`, input)))
	const made: OrderSummary['made'] = {}
	for (const { type, input } of jobs) {
		const modality = type.replace('_gen', '') as Modality
		made[modality] = (made[modality] ?? 0) + ((modality === 'image' && numberOf(input.count)) || 1)
	}
	const costUsd = quotes.reduce((sum, quote) => sum + (quote.priced ? quote.costUsd : 0), 0)
	return { made, costUsd, unpriced: quotes.filter(({ priced }) => !priced).length }
}
