import {
	type Board,
	type CanvasPlan,
	type CanvasPlanEvent,
	type JobRecord,
	newUuid,
	type PlannedOp,
	reasonText,
	textsOf,
} from '#shared'
import { setPlannedCanvasSource, writtenBoards } from '../../canvas/store'
import { settledJobs } from '../../jobs/chains/followChains'
import { type ChainDraft, type PendingChain, pendingChains } from '../../jobs/chains/pendingChains'
import { jobEngine } from '../../jobs/jobEngine'
import { setAwaitedJobs } from '../../projects/untakenJobs'
import { failJobInTraces } from '../../trace/agentTraceRecorder'
import { tellPages } from '../agentEvents'
import { wakeForJob, wakeOf } from '../wakes'
import {
	addsNodes,
	agreed,
	isGenerating,
	isOnBoard,
	onOrder,
	type PlanDraft,
	pending,
	recoverPlans,
	storePlans,
} from './heldPlans'

/** The session id in events about plans that have no session. */
const SYSTEM = 'system'

/** Tells an agent the ids of the nodes that it has proposed. */
export interface AppliedPlan {
	planId: string
	tempIds: Record<string, string>
	/** Milliseconds since 1970. */
	appliedAt: number
}

/** The last applied plan of each session, oldest first. All agents outside the app share the key `undefined`. */
const applied = new Map<string | undefined, AppliedPlan>()

/** The last applied plan of the session. Agents outside the app have no session, and get the newest in `applied`. */
export const latestAppliedPlan = (sessionId?: string): AppliedPlan | undefined =>
	sessionId === undefined ? [...applied.values()].at(-1) : applied.get(sessionId)

/**
 * Jobs that have ended before the saved board contains their plan. The agent is told once it does, because it can't
 * build on the results earlier.
 */
const news = new Map<string, JobRecord>()
/** Jobs that `cancelUnwanted` has cancelled. Their end doesn't wake the agent. */
const unwanted = new Set<string>()

/** Cancels jobs whose results are no longer wanted. */
export function cancelUnwanted(jobIds: string[]): void {
	for (const jobId of jobIds) {
		if (!news.delete(jobId)) unwanted.add(jobId)
		jobEngine.cancel(jobId).catch((error) => console.error('[agent] a job was not cancelled:', error))
	}
}

/** Keeps the plan until the page that shows its canvas applies or rejects it. */
export function proposePlan(draft: PlanDraft): string {
	const planId = newUuid()
	pending.set(planId, draft)
	if (isGenerating(draft)) storePlans()
	tellPages(draft.sessionId ?? SYSTEM, planEvent(planId, draft))
	return planId
}

function planEvent(planId: string, { chains = [], ...draft }: PlanDraft): CanvasPlanEvent {
	const { canvasId, ops, summary, order, laterOrder, isUnasked, system, outside } = draft
	const jobIds = [...(draft.jobIds ?? []), ...chains.map(({ jobId }) => jobId)]
	return {
		type: 'canvas_plan',
		planId,
		canvasId,
		ops,
		summary,
		...(jobIds.length > 0 && { jobIds }),
		...(order && { order }),
		...(laterOrder && { laterOrder }),
		...(isUnasked && { isUnasked }),
		...(system && { system }),
		...(outside && { outside }),
	}
}

/** The pending plans of a canvas, for a page that may have missed their events. */
export const plansWaitingFor = (canvasId: string): CanvasPlanEvent[] =>
	[...pending].filter(([, draft]) => draft.canvasId === canvasId).map(([planId, draft]) => planEvent(planId, draft))

/** Gives the plan to the page that applies it, and queues its `chains`; `undefined` if it is no longer pending. */
export async function takePlan(planId: string): Promise<CanvasPlan | undefined> {
	const draft = pending.get(planId)
	if (!pending.delete(planId) || !draft) return undefined
	const { canvasId, sessionId, jobIds = [], chains = [], tempIds = {}, system } = draft
	if (!system) {
		applied.delete(sessionId)
		applied.set(sessionId, { planId, tempIds, appliedAt: Date.now() })
	}
	const waiting = chains.map((chain) => ({ ...chain, planId, canvasId, sessionId, createdAt: Date.now() }))
	const taken = {
		...draft,
		ops: [...draft.ops, ...waiting.filter(waitsForOthers).map(asWaitingNode)],
		jobIds: [...jobIds, ...chains.map(({ jobId }) => jobId)],
		chains: [],
	}
	if (isGenerating(taken) || addsNodes(taken)) agreed.set(planId, taken)
	else if (!system) tellApplied(taken)
	// Stores the chains before the page gets the plan: a kill in between would leave its nodes waiting for ever.
	await pendingChains.add(waiting)
	if (isGenerating(taken)) storePlans()
	const { type: _, ...plan } = planEvent(planId, taken)
	return plan
}

const tellApplied = ({ sessionId, summary }: PlanDraft): void =>
	wakeOf(sessionId)?.onPlanOutcome({ outcome: 'applied', summary })

/** Takes plans that the saved board contains out of `agreed`, and gives their agents the news that waited for this. */
async function settleAgreed(canvasId: string | null, board: Board): Promise<void> {
	const isSettled = (draft: PlanDraft) =>
		draft.canvasId === canvasId && (isOnBoard(draft, board) || hasItsResults(draft, board))
	const settled = [...agreed].filter(([, draft]) => isSettled(draft))
	if (settled.length === 0) return
	for (const [planId] of settled) agreed.delete(planId)
	storePlans()
	// If a plan generates something, the end of its jobs wakes the agent, so only the others are announced here.
	for (const [, draft] of settled) if (!isGenerating(draft)) tellApplied(draft)
	await Promise.all(settled.map(([planId]) => pendingChains.place(planId)))
	for (const job of settled.flatMap(([, draft]) => takeNews(draft))) wakeForJob(job)
}

/**
 * Whether the board already holds the results of all jobs of a plan that adds no nodes. If a save comes late, the page
 * has replaced the job ids with results by then, so `isOnBoard` misses the plan.
 */
function hasItsResults(draft: PlanDraft, { nodes }: Board): boolean {
	const { jobIds = [] } = draft
	const jobs = jobIds.flatMap((jobId) => news.get(jobId) ?? [])
	if (addsNodes(draft) || jobs.length < jobIds.length) return false
	// A failed job has no files, but its id stays in the node.
	const board = JSON.stringify(nodes)
	return jobs.every(({ id, result }) => [id, ...textsOf(result?.assetUrls)].some((trace) => board.includes(trace)))
}

const takeNews = ({ jobIds = [] }: PlanDraft): JobRecord[] =>
	jobIds.flatMap((jobId) => {
		const job = news.get(jobId)
		news.delete(jobId)
		return job ?? []
	})

/** Whether the chain waits for other jobs. One without slots has only waited for the user's consent. */
const waitsForOthers = ({ slots }: PendingChain): boolean => slots.length > 0

/** The change that shows the node as waiting, and gives it the id of its future job. */
const asWaitingNode = ({ nodeId, jobId }: ChainDraft): PlannedOp => ({
	op: 'update_node',
	id: nodeId,
	patch: { data: { jobId, status: 'waiting-upstream' } },
})

/** Drops the plan and tells its agent. Returns `false` if the plan was no longer pending. */
export function rejectPlan(planId: string): boolean {
	const draft = pending.get(planId)
	if (!draft) return false
	discard(planId, draft)
	wakeOf(draft.sessionId)?.onPlanOutcome({ outcome: 'rejected', summary: draft.summary })
	return true
}

/** Drops a pending plan and cancels its jobs. */
function discard(planId: string, draft: PlanDraft): void {
	const { jobIds = [], chains = [] } = draft
	pending.delete(planId)
	if (isGenerating(draft)) storePlans()
	for (const { jobId } of chains) failJobInTraces(jobId)
	cancelUnwanted(jobIds)
	// If a page took this plan in an earlier run of the app, its chains are queued already.
	void pendingChains.cancel((chain) => chain.planId === planId)
}

const discardAll = (isMeant: (draft: PlanDraft) => boolean): void => {
	for (const [planId, draft] of pending) if (isMeant(draft)) discard(planId, draft)
}

/** Drops what an ended session has proposed, except plans that generate something: the user can still apply them. */
export function discardPlansOfSession(sessionId: string): void {
	discardAll((draft) => draft.sessionId === sessionId && !draft.system && !isGenerating(draft))
	applied.delete(sessionId)
}

/** Drops all plans of a deleted canvas. */
export function discardPlansOfCanvas(canvasId: string): void {
	discardAll((draft) => draft.canvasId === canvasId)
	for (const [planId, draft] of agreed) if (draft.canvasId === canvasId) agreed.delete(planId)
	storePlans()
}

function tellOfChain(chain: PendingChain, failure?: string): void {
	const { planId, canvasId, sessionId, nodeId, jobId, targetLabel: label } = chain
	// Only agents' generations are announced, because the user has ordered the others.
	if (planId === undefined || canvasId === undefined || nodeId === undefined) return
	const notice = (text: string, tone: 'info' | 'warning') =>
		tellPages(sessionId ?? SYSTEM, { type: 'system_notice', text, tone })
	if (failure) {
		// Notes the failure in the trace, which is the record of what agents do. Usually that has happened when the failed
		// job was stored, but a full disk may have prevented it.
		failJobInTraces(jobId, failure)
		notice(reasonText('chainCancelled', { label, cause: failure }), 'warning')
		return
	}
	if (!waitsForOthers(chain)) return
	const ops: PlannedOp[] = [{ op: 'update_node', id: nodeId, patch: { data: { jobId, status: 'active' } } }]
	const summary = reasonText('chainStarted', { label })
	proposePlan({ canvasId, sessionId, ops, summary, jobIds: [jobId], system: true })
}

/** All plans that aren't on their canvas yet. */
const allHeld = (): PlanDraft[] => [...agreed.values(), ...pending.values()]

/** Whether a generation of the node waits for other jobs, or belongs to a plan that isn't on its canvas yet. */
export const isGenerationWaiting = (nodeId: string): boolean =>
	pendingChains.isWaiting(nodeId) ||
	allHeld().some(({ ops, jobIds = [], chains = [] }) => {
		const isItsJob = (op: PlannedOp) =>
			op.op === 'update_node' && op.id === nodeId && jobIds.some((jobId) => jobId === op.patch.data?.jobId)
		return chains.some((chain) => chain.nodeId === nodeId) || ops.some(isItsJob)
	})

/** The agent that calls a tool. */
export interface Asker {
	canvasId: string
	/** `undefined` for agents outside the app. */
	sessionId?: string
}

/**
 * The answer to an agent that refers to a new node whose plan isn't on the canvas yet. `undefined` if no plan adds such
 * a node.
 */
export const askedAboutNode = (
	{ canvasId, sessionId }: Asker,
	isMeant: (id: string, label: string) => boolean,
): string | undefined =>
	askedAbout(
		sessionId,
		(draft) =>
			draft.canvasId === canvasId && draft.ops.some((op) => op.op === 'add_node' && isMeant(op.id, op.node.label)),
	)

/**
 * The answer to an agent that asks about a job whose plan isn't on the canvas yet. `undefined` if there is no such
 * plan.
 */
export const askedAboutJob = (jobId: string, sessionId?: string): string | undefined =>
	askedAbout(sessionId, ({ jobIds = [], chains = [] }) =>
		[...jobIds, ...chains.map((chain) => chain.jobId)].includes(jobId),
	)

/** A job, or a generation that isn't ordered yet and therefore lacks most fields. */
export type JobState = Pick<JobRecord, 'id' | 'type' | 'status' | 'progress'> & Partial<JobRecord>

/** The jobs that are ordered only after their plans are applied. */
export const jobsAskedAbout = (): JobState[] =>
	allHeld().flatMap(({ chains = [] }) =>
		chains.map(({ jobId: id, jobType: type, nodeId }) => ({ id, type, nodeId, status: 'queued', progress: 0 })),
	)

function askedAbout(sessionId: string | undefined, isMeant: (draft: PlanDraft) => boolean): string | undefined {
	const draft = allHeld().find((draft) => !draft.system && isMeant(draft))
	if (!draft) return undefined
	// The user's decision only wakes the agent that proposed the plan. Other agents have to ask the user.
	const next =
		sessionId !== undefined && sessionId === draft.sessionId
			? 'go on once they have decided: that wakes you up'
			: 'ask them to do so in the app, then go on'
	return `Not on the canvas yet: the user is asked about "${draft.summary || 'untitled'}" and has not pressed "Apply". Don't propose it again, ${next}.`
}

/** Whether a plan of the session isn't on its canvas yet, so that its agent still has to hear how it ended. */
export const isDecisionOpen = (sessionId: string): boolean =>
	allHeld().some((draft) => draft.sessionId === sessionId && !draft.system)

function hearOfJob(job: JobRecord): void {
	// System plans only tell the page that a job has begun, so they are dropped once it has ended.
	for (const [planId, { system, jobIds }] of pending) if (system && jobIds?.includes(job.id)) pending.delete(planId)
	const isHeld = onOrder.has(job.id) || allHeld().some(({ jobIds, system }) => !system && jobIds?.includes(job.id))
	if (isHeld) news.set(job.id, job)
	else if (!unwanted.delete(job.id)) wakeForJob(job)
}

/** Logs errors of `hear`. Uncaught, they would be shown to the user as a fatal error. */
const orLog =
	<Event>(hear: (event: Event) => void) =>
	(event: Event): void => {
		try {
			hear(event)
		} catch (error) {
			console.error('[agent] news of jobs were lost:', error)
		}
	}

/** Loads the plans of earlier runs, and listens for the end of all jobs. Call it before unfinished jobs go on. */
export async function followJobsOfPlans(): Promise<void> {
	settledJobs.subscribe(orLog(hearOfJob))
	const adds = (nodeId: string) => (op: PlannedOp) => op.op === 'add_node' && op.id === nodeId
	setPlannedCanvasSource((nodeId) => {
		const plan = allHeld().find(({ ops }) => ops.some(adds(nodeId)))
		return (plan ?? [...onOrder.values()].find((place) => place.nodeId === nodeId))?.canvasId
	})
	setAwaitedJobs(() => allHeld().flatMap(({ jobIds = [] }) => jobIds))
	writtenBoards.subscribe(({ canvasId, board }) => {
		settleAgreed(canvasId, board).catch((error) => console.error('[agent] news of jobs were lost:', error))
	})
	pendingChains.ended.subscribe(orLog(({ chain, failure }) => tellOfChain(chain, failure)))
	await recoverPlans()
}
