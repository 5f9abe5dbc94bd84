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
import { awaitJobs } from '../../projects/untakenJobs'
import { dropJobFromTraces } from '../../trace/agentTraceRecorder'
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

/** Whose events tell of it when no session has made it. */
const SYSTEM = 'system'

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

/** Jobs that have ended before their nodes are on the canvas: an agent can't go on with these yet. */
const news = new Map<string, JobRecord>()
/** Jobs that end because nobody will see what they make. */
const unwanted = new Set<string>()

/** The agent hears of the reason, not of each job. */
export function cancelUnwanted(jobIds: string[]): void {
	for (const jobId of jobIds) {
		if (!news.delete(jobId)) unwanted.add(jobId)
		jobEngine.cancel(jobId).catch((error) => console.error('[agent] a job was not cancelled:', error))
	}
}

/** Holds the changes until they are agreed to: nothing but the page of its canvas writes a board. */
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

/** For a page that has just opened the canvas: the events are gone by then. */
export const plansWaitingFor = (canvasId: string): CanvasPlanEvent[] =>
	[...pending].filter(([, draft]) => draft.canvasId === canvasId).map(([planId, draft]) => planEvent(planId, draft))

/** Hands the plan out to the page that applies it; nothing when it isn't pending any more. */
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
		ops: [...draft.ops, ...waiting.filter(waitsForOthers).map(waitForJob)],
		jobIds: [...jobIds, ...chains.map(({ jobId }) => jobId)],
		chains: [],
	}
	if (isGenerating(taken) || addsNodes(taken)) agreed.set(planId, taken)
	else if (!system) tellApplied(taken)
	// Stored first: a node must not wait for what nobody will begin.
	await pendingChains.add(waiting)
	if (isGenerating(taken)) storePlans()
	const { type: _, ...plan } = planEvent(planId, taken)
	return plan
}

const tellApplied = ({ sessionId, summary }: PlanDraft): void =>
	wakeOf(sessionId)?.onPlanOutcome({ outcome: 'applied', summary })

/** Lets go of what the canvas was saved with: from now on an agent can build on it. */
async function settleAgreed(canvasId: string | null, board: Board): Promise<void> {
	const isSettled = (draft: PlanDraft) =>
		draft.canvasId === canvasId && (isOnBoard(draft, board) || hasItsResults(draft, board))
	const settled = [...agreed].filter(([, draft]) => isSettled(draft))
	if (settled.length === 0) return
	for (const [planId] of settled) agreed.delete(planId)
	storePlans()
	// What runs for the others wakes the agent when it ends.
	for (const [, draft] of settled) if (!isGenerating(draft)) tellApplied(draft)
	await Promise.all(settled.map(([planId]) => pendingChains.place(planId)))
	for (const job of settled.flatMap(([, draft]) => takeNews(draft))) wakeForJob(job)
}

/** Where a save has to wait, results take the place of their jobs on the page before the board is written. */
function hasItsResults(draft: PlanDraft, { nodes }: Board): boolean {
	const { jobIds = [] } = draft
	const jobs = jobIds.flatMap((jobId) => news.get(jobId) ?? [])
	if (addsNodes(draft) || jobs.length < jobIds.length) return false
	// A job that has failed stands in its node itself.
	const board = JSON.stringify(nodes)
	return jobs.every(({ id, result }) => [id, ...textsOf(result?.assetUrls)].some((trace) => board.includes(trace)))
}

const takeNews = ({ jobIds = [] }: PlanDraft): JobRecord[] =>
	jobIds.flatMap((jobId) => {
		const job = news.get(jobId)
		news.delete(jobId)
		return job ?? []
	})

/** The others have waited for nothing but this consent. */
const waitsForOthers = ({ slots }: PendingChain): boolean => slots.length > 0

/** The node knows its later job from the beginning. */
const waitForJob = ({ nodeId, jobId }: ChainDraft): PlannedOp => ({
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
function discard(planId: string, draft: PlanDraft): void {
	const { jobIds = [], chains = [] } = draft
	pending.delete(planId)
	if (isGenerating(draft)) storePlans()
	for (const { jobId } of chains) dropJobFromTraces(jobId)
	cancelUnwanted(jobIds)
	// One that an earlier run of the app had handed out.
	void pendingChains.cancel((chain) => chain.planId === planId)
}

const discardAll = (isMeant: (draft: PlanDraft) => boolean): void => {
	for (const [planId, draft] of pending) if (isMeant(draft)) discard(planId, draft)
}

/** What was agreed to goes on without the agent, and what is paid for still waits. */
export function discardPlansOfSession(sessionId: string): void {
	discardAll((draft) => draft.sessionId === sessionId && !draft.system && !isGenerating(draft))
	applied.delete(sessionId)
}

/** The canvas is gone. */
export function discardPlansOfCanvas(canvasId: string): void {
	discardAll((draft) => draft.canvasId === canvasId)
	for (const [planId, draft] of agreed) if (draft.canvasId === canvasId) agreed.delete(planId)
	storePlans()
}

function tellOfChain(chain: PendingChain, failure?: string): void {
	const { planId, canvasId, sessionId, nodeId, jobId, targetLabel: label } = chain
	// What people have ordered themselves says so in its node.
	if (planId === undefined || canvasId === undefined || nodeId === undefined) return
	const notice = (text: string, tone: 'info' | 'warning') =>
		tellPages(sessionId ?? SYSTEM, { type: 'system_notice', text, tone })
	if (failure) {
		// On a full disk there is no job either that would end it.
		dropJobFromTraces(jobId, failure)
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

/** Is the node to generate once others have ended, or once somebody agrees? */
export const isGenerationWaiting = (nodeId: string): boolean =>
	pendingChains.isWaiting(nodeId) ||
	allHeld().some(({ ops, jobIds = [], chains = [] }) => {
		const isItsJob = (op: PlannedOp) =>
			op.op === 'update_node' && op.id === nodeId && jobIds.some((jobId) => jobId === op.patch.data?.jobId)
		return chains.some((chain) => chain.nodeId === nodeId) || ops.some(isItsJob)
	})

/** The agent that wants to know. */
export interface Asker {
	canvasId: string
	/** Nothing for agents outside the app. */
	sessionId?: string
}

/** For agents: why they can't go on yet with a new node. */
export const askedAboutNode = (
	{ canvasId, sessionId }: Asker,
	isMeant: (id: string, label: string) => boolean,
): string | undefined =>
	askedAbout(
		sessionId,
		(draft) =>
			draft.canvasId === canvasId && draft.ops.some((op) => op.op === 'add_node' && isMeant(op.id, op.node.label)),
	)

/** The same for what a job makes. */
export const askedAboutJob = (jobId: string, sessionId?: string): string | undefined =>
	askedAbout(sessionId, ({ jobIds = [], chains = [] }) =>
		[...jobIds, ...chains.map((chain) => chain.jobId)].includes(jobId),
	)

/** Of what is yet to be ordered that is all there is. */
export type JobState = Pick<JobRecord, 'id' | 'type' | 'status' | 'progress'> & Partial<JobRecord>

/** The jobs that there will be once somebody agrees to their plans. */
export const jobsAskedAbout = (): JobState[] =>
	allHeld().flatMap(({ chains = [] }) =>
		chains.map(({ jobId: id, jobType: type, nodeId }) => ({ id, type, nodeId, status: 'queued', progress: 0 })),
	)

function askedAbout(sessionId: string | undefined, isMeant: (draft: PlanDraft) => boolean): string | undefined {
	const draft = allHeld().find((draft) => !draft.system && isMeant(draft))
	if (!draft) return undefined
	// Nothing wakes an agent outside the app, or another than the one that has proposed it.
	const next =
		sessionId !== undefined && sessionId === draft.sessionId
			? 'go on once they have decided: that wakes you up'
			: 'ask them to do so in the app, then go on'
	return `Not on the canvas yet: the user is asked about "${draft.summary || 'untitled'}" and has not pressed "Apply". Don't propose it again, ${next}.`
}

/** Would somebody have to wake the agent of the session, once they have decided? */
export const isDecisionOpen = (sessionId: string): boolean =>
	allHeld().some((draft) => draft.sessionId === sessionId && !draft.system)

function hearOfJob(job: JobRecord): void {
	// The page of its canvas finds out by itself what has become of it.
	for (const [planId, { system, jobIds }] of pending) if (system && jobIds?.includes(job.id)) pending.delete(planId)
	const isHeld = onOrder.has(job.id) || allHeld().some(({ jobIds, system }) => !system && jobIds?.includes(job.id))
	if (isHeld) news.set(job.id, job)
	else if (!unwanted.delete(job.id)) wakeForJob(job)
}

/** Thrown while others are told of an event, an error would be shown to people as a fatal one. */
const orLog =
	<Event>(hear: (event: Event) => void) =>
	(event: Event): void => {
		try {
			hear(event)
		} catch (error) {
			console.error('[agent] news of jobs were lost:', error)
		}
	}

/** Takes up the plans of earlier runs and follows all jobs. Call it before unfinished jobs go on. */
export async function followJobsOfPlans(): Promise<void> {
	settledJobs.subscribe(orLog(hearOfJob))
	const adds = (nodeId: string) => (op: PlannedOp) => op.op === 'add_node' && op.id === nodeId
	setPlannedCanvasSource((nodeId) => allHeld().find(({ ops }) => ops.some(adds(nodeId)))?.canvasId)
	awaitJobs(() => allHeld().flatMap(({ jobIds = [] }) => jobIds))
	writtenBoards.subscribe(({ canvasId, board }) => {
		settleAgreed(canvasId, board).catch((error) => console.error('[agent] news of jobs were lost:', error))
	})
	pendingChains.ended.subscribe(orLog(({ chain, failure }) => tellOfChain(chain, failure)))
	await recoverPlans()
}
