import {
	type CanvasNode,
	type CanvasPlanEvent,
	type ChatItemOf,
	errorText,
	markPlan,
	nodeDisplayName,
	type PlannedOp,
	type PlanState,
} from '#shared'
import { useCanvas } from '../canvas/store'
import { uncoverNodes } from '../canvas/view/camera'
import { applyPlan, isMoot } from '../canvas/workspace/actions/applyPlan'
import { showAgent } from '../canvas/workspace/actions/openPanels'
import { announce, showToast } from '../canvas/workspace/feedback'
import { whenOpen } from '../canvas/workspace/whenOpen'
import { useAgentSettings } from '../core/agents/agentSettings'
import { ipcClient } from '../core/ipcClient'
import { translateReason, translateStored } from '../core/locale'
import { isRunning } from '../nodes/generation/runs'
import { takeResultShape } from '../nodes/generation/takeResultShape'
import { addToChat, changeChat } from './chat'
import { useAgent } from './useAgent'

const MAX_UNASKED_OPS = 8
const ADDING = new Set(['add_node', 'add_edge', 'update_node'])

/**
 * Whether an agent's plan is applied without asking the user. The plan must have `ops`, and each of them must be of a
 * kind in `ADDING`. Plans of agents outside the app, and those with `isUnasked`, are never applied like this. Unless
 * auto-approve is on, the plan also has to be small and generate nothing.
 */
export function shouldAutoApplyPlan(
	{ ops, jobIds = [], isUnasked, outside }: Pick<CanvasPlanEvent, 'ops' | 'jobIds' | 'isUnasked' | 'outside'>,
	isAutonomous: boolean,
): boolean {
	if (outside || isUnasked || ops.length === 0 || !ops.every(({ op }) => ADDING.has(op))) return false
	return isAutonomous || (jobIds.length === 0 && ops.length <= MAX_UNASKED_OPS)
}

/** The ids of plans that were confirmed or rejected here. A second click may come before the first one is answered. */
const decided = new Set<string>()

/** Shows a plan for the open canvas, and applies it if the user needn't be asked. */
export function receivePlan(plan: CanvasPlanEvent): void {
	const { planId } = plan
	if (decided.has(planId) || isShown(planId)) return
	// The app's own plans aren't shown in the chat, because the user doesn't decide on them.
	if (!plan.system) addToChat(plan)
	const isAutonomous = useAgentSettings.getState().settings?.autoApprovePermissions === true
	if (plan.system || shouldAutoApplyPlan(plan, isAutonomous)) void confirmPlan(planId, { auto: true })
	else {
		const text = translateReason(plan.summary) || translateStored('agent.proposal.summary.fallback')
		announce(translateStored('agent.heard.plan', { text }))
		showSoughtCard()
	}
}

/** The id of the node whose plan the user wants to see. */
let soughtNodeId: string | undefined

/** Shows the plan that adds this node, now or when it comes, if the user has to decide on it. */
export function seekCardOf(nodeId: string): void {
	soughtNodeId = nodeId
	showSoughtCard()
}

function showSoughtCard(): void {
	const addsIt = (op: PlannedOp) => op.op === 'add_node' && op.id === soughtNodeId
	const card = useAgent
		.getState()
		.entries.find((item) => item.kind === 'plan' && item.state === 'pending' && item.ops.some(addsIt))
	if (!card) return
	soughtNodeId = undefined
	useAgent.setState({ soughtItem: { id: card.id } })
	showAgent()
}

const shownPlan = (planId: string) =>
	useAgent.getState().entries.find((item): item is ChatItemOf<'plan'> => item.kind === 'plan' && item.planId === planId)

/** A node whose running generation would lose its result, because the plan starts another one there. */
function findBusyNode(ops: PlannedOp[] = []): CanvasNode | undefined {
	// Looks for a new `status`, because the plan has no `jobId` yet for a generation that waits for others.
	const makes = (id: string) => ops.some((op) => op.op === 'update_node' && op.id === id && op.patch.data?.status)
	return useCanvas.getState().nodes.find((node) => isRunning(node) && makes(node.id))
}

/** Whether a node takes the aspect ratio of its picture or film. A size that the agent has chosen stays. */
const showsMediaInOwnShape = (op: PlannedOp): op is Extract<PlannedOp, { id: string }> =>
	(op.op === 'add_node' && !op.node.width) ||
	(op.op === 'update_node' && !op.patch.width && Boolean(op.patch.data?.imageUrl || op.patch.data?.videoUrl))

/** Confirms a plan, and applies it as soon as its canvas is open. */
export async function confirmPlan(planId: string, { auto = false } = {}): Promise<void> {
	const shown = shownPlan(planId)
	const busy = findBusyNode(shown?.ops)
	if (busy) {
		showToast(translateStored('agent.proposal.busy', { label: nodeDisplayName(busy) }), 'warning')
		return
	}
	// The plan's generations would start only now, but the user has deleted the nodes for their results.
	if (shown?.laterOrder && isMoot(shown.ops)) {
		showToast(translateStored('canvas.toast.planForGone'), 'warning')
		await rejectPlan(planId)
		return
	}
	await decide(planId, async () => {
		const plan = await ipcClient.agent.confirmPlan.invoke(planId)
		let state: PlanState = auto ? 'auto' : 'applied'
		whenOpen(() => {
			const wasEmpty = useCanvas.getState().nodes.length === 0
			if (!applyPlan(plan)) {
				state = 'expired'
				return
			}
			for (const op of plan.ops) if (showsMediaInOwnShape(op)) void takeResultShape(op.id)
			// Moves the view to the nodes if the user has confirmed the plan, or if the canvas was empty.
			if (!auto || wasEmpty) uncoverNodes(plan.ops.flatMap((op) => ('id' in op ? [op.id] : [])))
		}, plan.canvasId)
		return state
	})
}

export async function rejectPlan(planId: string): Promise<void> {
	await decide(planId, async () => ((await ipcClient.agent.rejectPlan.invoke(planId)).success ? 'rejected' : 'expired'))
}

async function decide(planId: string, ask: () => Promise<PlanState>): Promise<void> {
	if (decided.has(planId)) return
	decided.add(planId)
	try {
		mark(planId, await ask())
	} catch (error) {
		mark(planId, 'expired')
		showToast(errorText(error), 'error')
	}
}

const mark = (planId: string, state: PlanState): void => changeChat((entries) => markPlan(entries, planId, state))

const isShown = (planId: string): boolean => planStates().has(planId)

const planStates = (): Map<string, PlanState> =>
	new Map(useAgent.getState().entries.flatMap((item) => (item.kind === 'plan' ? [[item.planId, item.state]] : [])))

/**
 * Updates the plans in the chat. Some may have come while the canvas wasn't open, and others may have ended with their
 * session.
 */
export async function showWaitingPlans(): Promise<void> {
	const { canvasId } = useAgent.getState()
	if (!canvasId) return
	const shown = planStates()
	const answer = await ipcClient.canvas.waiting.invoke({ canvasId }).catch(() => undefined)
	if (!answer || useAgent.getState().canvasId !== canvasId) return
	const { plans } = answer
	const waiting = new Set(plans.map((plan) => plan.planId))
	for (const [planId, state] of shown)
		if (state === 'pending' && !waiting.has(planId) && !decided.has(planId)) mark(planId, 'expired')
	for (const plan of plans) receivePlan(plan)
}
