import type { Board, OrderSummary, OutsideAgent, PlannedOp } from '#shared'
import { queueFileTask } from '../../../core/fileQueue'
import { toJsonText } from '../../../core/jsonFile'
import { readJsonList } from '../../../core/jsonList'
import { replaceFileInTheEnd } from '../../../core/keptWrites'
import { agentPlansFile } from '../../../core/paths'
import { readBoardFile } from '../../canvas/store'
import type { ChainDraft } from '../../jobs/chains/pendingChains'

export interface PlanDraft {
	canvasId: string
	/** Nothing when no session has made it. */
	sessionId?: string
	ops: PlannedOp[]
	summary: string
	/** Generations that have begun for it. */
	jobIds?: string[]
	/** Generations that begin once others have ended. */
	chains?: ChainDraft[]
	/** The app made it itself: pages apply it without asking, and it is no step to undo. */
	system?: true
	/** Nobody may be watching it. */
	outside?: OutsideAgent
	/** What its generations make and cost: those that have begun, and those that begin once others have ended. */
	order?: OrderSummary
	laterOrder?: OrderSummary
	/** Nobody was asked about that yet. */
	isUnasked?: true
	/** The new nodes by the names that the agent gave them. */
	tempIds?: Record<string, string>
}

/** Everything that waits for somebody's consent. */
export const pending = new Map<string, PlanDraft>()

/** What a page is applying, until its canvas is saved with it. */
export const agreed = new Map<string, PlanDraft>()

/** Jobs that begin for a plan that is yet to come. */
export const onOrder = new Set<string>()

/** What they make is paid for, so these belong to their canvas: they outlive their session, and the app. */
export const isGenerating = ({ system, jobIds = [], chains = [] }: PlanDraft): boolean =>
	!system && jobIds.length + chains.length > 0

/** An agent can go on with these only once they are there. */
export const addsNodes = ({ system, ops }: PlanDraft): boolean => !system && ops.some(({ op }) => op === 'add_node')

/** Call it after each change. What the disk doesn't take is written later. */
export function storePlans(): void {
	const write = () => {
		const plans = [...agreed, ...pending].filter(([, draft]) => isGenerating(draft))
		return replaceFileInTheEnd(agentPlansFile, toJsonText(plans.map(([planId, draft]) => ({ planId, ...draft }))))
	}
	queueFileTask(agentPlansFile, write).catch(() => {})
}

/** Has the board taken the plan in: its new nodes, or what it makes for those that are still there? */
export function isOnBoard({ ops }: PlanDraft, { nodes }: Board): boolean {
	const added = new Set(ops.flatMap((op) => (op.op === 'add_node' ? [op.id] : [])))
	if (added.size > 0) return nodes.some(({ id }) => added.has(id))
	return !ops.some((op) => {
		const jobId = op.op === 'update_node' && op.patch.data?.jobId
		return jobId && nodes.some(({ id, data }) => id === op.id && data?.jobId !== jobId)
	})
}

/** Takes up the plans of earlier runs. One whose canvas was not saved with it any more is asked about again. */
export async function recoverPlans(): Promise<void> {
	for (const stored of await readJsonList(agentPlansFile)) {
		const { planId, ...draft } = stored as PlanDraft & { planId: string }
		const board = await readBoardFile(draft.canvasId)
		if (!board || !isOnBoard(draft, board)) pending.set(planId, draft)
	}
}
