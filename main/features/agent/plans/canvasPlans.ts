import { type CanvasPlan, type CanvasPlanEvent, newUuid, type PlannedOp, reasonText } from '#shared'
import { type ChainDraft, type PendingChain, pendingChains } from '../../jobs/chains/pendingChains'
import { jobEngine } from '../../jobs/jobEngine'
import { dropJobFromTraces } from '../../trace/agentTraceRecorder'
import { tellPages } from '../agentEvents'
import { wakeForJob, wakeOf } from '../wakes'

/** Whose events tell of it when no session has made it. */
const SYSTEM = 'system'

interface PlanDraft {
	canvasId: string
	/** Nothing when no running session has made it. */
	sessionId?: string
	ops: PlannedOp[]
	summary: string
	/** Generations that have begun for it. */
	jobIds?: string[]
	/** Generations that begin once others have ended. */
	chains?: ChainDraft[]
	/** The app made it itself: pages apply it without asking, and it is no step to undo. */
	system?: true
	/** An agent outside the app made it, which nobody may be watching. */
	outside?: true
	/** What its generations cost, as far as that is known. */
	costUsd?: number
	/** The new nodes by the names that the agent gave them. */
	tempIds?: Record<string, string>
}

/** By this an agent finds the nodes again that it has proposed. */
export interface AppliedPlan {
	planId: string
	tempIds: Record<string, string>
	/** Milliseconds since 1970. */
	appliedAt: number
}

/** The last one of each session, oldest first; those of agents outside the app are one's. */
const applied = new Map<string | undefined, AppliedPlan>()

/** Agents outside the app, which have no session, hear of anybody's. */
export const latestAppliedPlan = (sessionId?: string): AppliedPlan | undefined =>
	sessionId === undefined ? [...applied.values()].at(-1) : applied.get(sessionId)

/** Everything that waits for somebody's consent. It lives as long as the app. */
const pending = new Map<string, PlanDraft>()

/** Holds the changes until they are agreed to: nothing but the page of its canvas writes a board. */
export function proposePlan(draft: PlanDraft): string {
	const planId = newUuid()
	pending.set(planId, draft)
	tellPages(draft.sessionId ?? SYSTEM, planEvent(planId, draft))
	return planId
}

/** What agents outside the app have begun for plans that still wait. */
export const costOfOutsidePlans = (): number =>
	[...pending.values()].reduce((sum, { outside, costUsd = 0 }) => sum + (outside ? costUsd : 0), 0)

function planEvent(planId: string, { chains = [], ...draft }: PlanDraft): CanvasPlanEvent {
	const { canvasId, ops, summary, system, outside } = draft
	const jobIds = [...(draft.jobIds ?? []), ...chains.map(({ jobId }) => jobId)]
	return {
		...{ type: 'canvas_plan', planId, canvasId, ops, summary },
		...(jobIds.length > 0 && { jobIds }),
		...(system && { system }),
		...(outside && { outside }),
	}
}

/** For a page that has just opened the canvas: the events are gone by then. */
export const plansWaitingFor = (canvasId: string): CanvasPlanEvent[] =>
	[...pending].filter(([, draft]) => draft.canvasId === canvasId).map(([planId, draft]) => planEvent(planId, draft))

/** Hands the plan out to the page that applies it; nothing when it isn't pending any more. */
export async function takePlan(planId: string): Promise<CanvasPlan | undefined> {
	const draft = pending.get(planId)
	if (!pending.delete(planId) || !draft) return undefined
	const { canvasId, sessionId, summary, jobIds = [], chains = [], tempIds = {}, system } = draft
	if (!system) {
		applied.delete(sessionId)
		applied.set(sessionId, { planId, tempIds, appliedAt: Date.now() })
	}
	const waiting = chains.map((chain) => ({ ...chain, planId, canvasId, sessionId, createdAt: Date.now() }))
	// Stored first: a node must not wait for what nobody will begin.
	await pendingChains.add(waiting)
	// What runs for the plan wakes the agent when it ends.
	if (jobIds.length + chains.length === 0) wakeOf(sessionId)?.onPlanOutcome({ outcome: 'applied', summary })
	const { type: _, ...plan } = planEvent(planId, { ...draft, ops: [...draft.ops, ...waiting.map(waitForJob)] })
	return plan
}

/** The node knows its later job from the beginning. */
const waitForJob = ({ nodeId, jobId }: PendingChain): PlannedOp => ({
	op: 'update_node',
	id: nodeId,
	patch: { data: { jobId, status: 'waiting-upstream' } },
})

/** Says whether it was still pending. */
export function rejectPlan(planId: string): boolean {
	const draft = pending.get(planId)
	if (!draft) return false
	discard(planId, draft)
	wakeOf(draft.sessionId)?.onPlanOutcome({ outcome: 'rejected', summary: draft.summary })
	return true
}

/** Nobody can agree any more, so what runs for it is of no use. */
function discard(planId: string, { jobIds = [], chains = [] }: PlanDraft): void {
	pending.delete(planId)
	for (const { jobId } of chains) dropJobFromTraces(jobId)
	for (const jobId of jobIds) void jobEngine.cancel(jobId).catch(() => {})
}

const discardAll = (isMeant: (draft: PlanDraft) => boolean): void => {
	for (const [planId, draft] of pending) if (isMeant(draft)) discard(planId, draft)
}

/** What was agreed to goes on without the agent. */
export function discardPlansOfSession(sessionId: string): void {
	discardAll((draft) => draft.sessionId === sessionId && !draft.system)
	applied.delete(sessionId)
}

/** The canvas is gone, with all nodes that waited. */
export async function discardPlansOfCanvas(canvasId: string): Promise<void> {
	discardAll((draft) => draft.canvasId === canvasId)
	await pendingChains.cancel((chain) => chain.canvasId === canvasId)
}

function tellOfChain(chain: PendingChain, failure?: string): void {
	const { planId, canvasId, sessionId, nodeId, jobId, targetLabel: label } = chain
	// What people have ordered themselves says so in its node.
	if (planId === undefined || canvasId === undefined) return
	const notice = (text: string, tone: 'info' | 'warning') =>
		tellPages(sessionId ?? SYSTEM, { type: 'system_notice', text, tone })
	if (failure) {
		// On a full disk there is no job either that would end it.
		dropJobFromTraces(jobId, failure)
		notice(reasonText('chainCancelled', { label, cause: failure }), 'warning')
		return
	}
	const ops: PlannedOp[] = [{ op: 'update_node', id: nodeId, patch: { data: { jobId, status: 'active' } } }]
	proposePlan({
		canvasId,
		sessionId,
		ops,
		summary: reasonText('chainSummary', { label }),
		jobIds: [jobId],
		system: true,
	})
	notice(reasonText('chainStarted', { label }), 'info')
}

/** Is the node to generate once others have ended, or once somebody agrees? */
export const isGenerationWaiting = (nodeId: string): boolean =>
	pendingChains.isWaiting(nodeId) ||
	[...pending.values()].some(({ chains = [] }) => chains.some((chain) => chain.nodeId === nodeId))

/** Takes up the chains of earlier runs and follows all jobs. Call it before unfinished jobs go on. */
export async function followJobsOfPlans(): Promise<void> {
	jobEngine.onSettled((job) => {
		// The page of its canvas finds out by itself what has become of it.
		for (const [planId, { system, jobIds }] of pending) if (system && jobIds?.includes(job.id)) pending.delete(planId)
		const failed = (error: unknown) => console.error('[agent] chain onJobSettled failed:', error)
		pendingChains
			.onJobSettled(job)
			.catch(failed)
			.then(() => wakeForJob(job))
			.catch(failed)
	})
	pendingChains.ended.subscribe(({ chain, failure }) => tellOfChain(chain, failure))
	await pendingChains.recover()
}
