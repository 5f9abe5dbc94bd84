import type { OutsideAgent } from '#shared'
import { getActiveCanvasRef } from '../../canvas/projects'
import { agentManager } from '../agentManager'
import { costOfOutsidePlans } from '../plans/canvasPlans'
import { noteOutsideProposal } from '../sessionIndex'
import type { AgentTool, ToolContext } from './agentTool'
import { agentTools } from './agentTools'
import { costRefusal, DEFAULT_JOB_BUDGET, exceeds } from './contract/budget'
import { generateMedia } from './proposing/generateMedia'
import { placeProposal } from './proposing/placeProposal'
import { proposeCanvasOps } from './proposing/proposeCanvasOps'
import { jobStatus } from './reading/jobTools'
import { inputRecord, runTool, type ToolRunner, unknownTool } from './toolRunner'

const { maxCostUsd } = DEFAULT_JOB_BUDGET

/** What is being ordered for plans that don't wait yet. */
let underWayUsd = 0

const NOTE =
	'You work outside the app, so two things differ from what follows. The app does not ask the user before something is generated: it begins at once and costs them money, so ask them yourself first. And nothing wakes you up: see with job_status how it stands.'

/** Their descriptions speak to agents of the app. */
const NOTED: AgentTool[] = [proposeCanvasOps, generateMedia, jobStatus]

/**
 * The tools for agents outside the app, which work on the open canvas. Nobody may be watching them: together they may
 * only begin so much before somebody agrees to something.
 */
export function outsideTools(): ToolRunner {
	const tools = agentTools({ hasTask: false }).map((tool) =>
		NOTED.includes(tool) ? { ...tool, description: `${NOTE}\n\n${tool.description}` } : tool,
	)
	return {
		tools,
		async run(name, input, signal, clientName = '') {
			const tool = tools.find((one) => one.name === name)
			return tool
				? runTool(tool, inputRecord(input), signal, (call) => makeContext(call, { name: clientName }))
				: unknownTool(name)
		},
	}
}

async function makeContext(signal: AbortSignal, outside: OutsideAgent): Promise<ToolContext> {
	const { canvasId } = await getActiveCanvasRef()
	return {
		signal,
		canvasId,
		async propose(proposal) {
			let reservedUsd = 0
			const reserve = (costUsd: number) => {
				const total = costOfOutsidePlans() + underWayUsd + costUsd
				if (costUsd > 0 && exceeds(total, maxCostUsd)) throw new Error(costRefusal(total, maxCostUsd))
				reservedUsd = costUsd
				underWayUsd += costUsd
				return () => {}
			}
			try {
				const planId = await placeProposal(proposal, { canvasId, outside, signal, reserve, isOver: () => false })
				noteProposal(canvasId).catch((error) => console.error('[agent] a proposal from outside was not noted:', error))
				return planId
			} finally {
				// From here on the plan that waits counts, if there is one.
				underWayUsd -= reservedUsd
			}
		},
	}
}

/** Among the conversations of the canvas, unless an agent of the app is talked with there. */
async function noteProposal(canvasId: string): Promise<void> {
	const active = await agentManager.getActiveSession(canvasId)
	if (!active?.sessionId) await noteOutsideProposal(canvasId)
}
