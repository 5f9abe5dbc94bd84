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
	/** `undefined` if the plan comes from an agent outside the app. */
	sessionId?: string
	ops: PlannedOp[]
	summary: string
	/** The jobs that were ordered for the plan. Once a page has taken the plan, those of `chains` are among them. */
	jobIds?: string[]
	/** Generations that start later: once the plan is applied, and the jobs that they wait for have ended. */
	chains?: ChainDraft[]
	/** The app made the plan itself, so pages apply it without asking, and undo skips it. */
	system?: true
	/**
	 * The agent outside the app that made the plan. The user may not be watching it, so the plan needs the user's consent
	 * even with auto-approve.
	 */
	outside?: OutsideAgent
	/** What the plan generates, and for how much. `order` is about `jobIds`, `laterOrder` about `chains`. */
	order?: OrderSummary
	laterOrder?: OrderSummary
	/** The user hasn't agreed to `laterOrder` yet, so the plan needs the user's consent even with auto-approve. */
	isUnasked?: true
	/** The ids of the new nodes, by the temporary ids that the agent gave them. */
	tempIds?: Record<string, string>
}

/** The plans that no page has applied yet, by their ids. Most of them wait for the user's consent. */
export const pending = new Map<string, PlanDraft>()

/**
 * The plans that a page has taken to apply them, but that the saved board doesn't contain yet. Only plans that generate
 * something or add nodes are kept here.
 */
export const agreed = new Map<string, PlanDraft>()

/** The nodes of the jobs that are being ordered for a plan that isn't in `pending` yet, by job id. */
export const onOrder = new Map<string, { canvasId: string; nodeId: string }>()

/** Whether the plan generates anything. Such plans outlive their session and a restart, because they cost money. */
export const isGenerating = ({ system, jobIds = [], chains = [] }: PlanDraft): boolean =>
	!system && jobIds.length + chains.length > 0

/** Whether the plan adds nodes. The agent can build on these only once they are on the board. */
export const addsNodes = ({ system, ops }: PlanDraft): boolean => !system && ops.some(({ op }) => op === 'add_node')

/** Stores the plans that generate something. Call it after each change. If the disk is full, it tries again later. */
export function storePlans(): void {
	const write = () => {
		const plans = [...agreed, ...pending].filter(([, draft]) => isGenerating(draft))
		return replaceFileInTheEnd(agentPlansFile, toJsonText(plans.map(([planId, draft]) => ({ planId, ...draft }))))
	}
	queueFileTask(agentPlansFile, write).catch(() => {})
}

/**
 * Whether the board contains the plan. If the plan adds nodes, one of them must be there. Otherwise each node that the
 * plan gives a job must have that job, unless the node was deleted.
 */
export function isOnBoard({ ops }: PlanDraft, { nodes }: Board): boolean {
	const added = new Set(ops.flatMap((op) => (op.op === 'add_node' ? [op.id] : [])))
	if (added.size > 0) return nodes.some(({ id }) => added.has(id))
	return !ops.some((op) => {
		const jobId = op.op === 'update_node' && op.patch.data?.jobId
		return jobId && nodes.some(({ id, data }) => id === op.id && data?.jobId !== jobId)
	})
}

/** Loads the plans of earlier runs. If the saved board doesn't contain a plan, it is pending again. */
export async function recoverPlans(): Promise<void> {
	for (const stored of await readJsonList(agentPlansFile)) {
		const { planId, ...draft } = stored as PlanDraft & { planId: string }
		const board = await readBoardFile(draft.canvasId)
		if (!board || !isOnBoard(draft, board)) pending.set(planId, draft)
	}
}
