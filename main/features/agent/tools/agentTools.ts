import type { AgentTool } from './agentTool'
import { submitResult } from './contract/submitResult'
import { generateMedia } from './proposing/generateMedia'
import { proposeCanvasOps } from './proposing/proposeCanvasOps'
import { jobStatus, listAssets } from './reading/jobTools'
import { listProviders } from './reading/listProviders'
import { ping } from './reading/ping'
import { readCanvas, readNode } from './reading/readCanvas'
import { readProject } from './reading/readProject'
import { audioSplit, VIDEO_TOOLS } from './video/videoTools'

/** The tools for the canvas, in the order in which agents see them. */
const AGENT_TOOLS: AgentTool[] = [
	ping,
	readProject,
	readCanvas,
	readNode,
	proposeCanvasOps,
	generateMedia,
	listProviders,
	jobStatus,
	listAssets,
	...VIDEO_TOOLS,
	submitResult,
	audioSplit,
]

/** The tools for an agent. Only an agent with a task gets `submit_result`. */
export const agentTools = ({ hasTask }: { hasTask: boolean }): AgentTool[] =>
	AGENT_TOOLS.filter((tool) => hasTask || tool !== submitResult)
