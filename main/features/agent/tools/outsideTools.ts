import type { OutsideAgent } from '#shared'
import { getActiveCanvasRef } from '../../canvas/projects'
import { agentManager } from '../agentManager'
import { noteOutsideProposal } from '../sessionIndex'
import type { AgentTool, Proposal, ToolContext } from './agentTool'
import { agentTools } from './agentTools'
import { generateMedia } from './proposing/generateMedia'
import { placeProposal } from './proposing/placeProposal'
import { proposeCanvasOps } from './proposing/proposeCanvasOps'
import { jobStatus } from './reading/jobTools'
import { inputRecord, runTool, type ToolRunner, unknownTool } from './toolRunner'

const NOTE =
	'You work outside the app, so two things differ from what follows. The user is asked once, by the card in the app: nothing is applied without it, and images, videos and sounds are made, and paid for, only when they press "Apply" there. And nothing wakes you up: see with job_status how it stands.'

/** These tools get `NOTE` before their description, which is written for agents inside the app. */
const NOTED: AgentTool[] = [proposeCanvasOps, generateMedia, jobStatus]

/** The tools for agents outside the app. They work on the open canvas. */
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
			const planId = await placeProposal(onceApplied(proposal), { canvasId, outside, signal, isOver: () => false })
			noteProposal(canvasId).catch((error) => console.error('[agent] a proposal from outside was not noted:', error))
			return planId
		},
	}
}

/** Turns `orders` into `chains` that wait for no job, so that they begin only after the user's consent. */
const onceApplied = ({ orders = [], chains = [], ...proposal }: Proposal): Proposal => ({
	...proposal,
	chains: [
		...orders.map(({ type: jobType, ...order }) => ({ ...order, jobType, slots: [], targetLabel: '' })),
		...chains,
	],
})

/** Stores an entry for the agent among the canvas's conversations, unless an agent of the app is running there. */
async function noteProposal(canvasId: string): Promise<void> {
	const active = await agentManager.getActiveSession(canvasId)
	if (!active?.sessionId) await noteOutsideProposal(canvasId)
}
