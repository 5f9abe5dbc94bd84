import type { PlannedOp } from '#shared'
import { saveCanvasNow } from '../../canvas/workspace/documentLife'
import { ipcClient } from '../../core/ipcClient'
import type { PluginAgent } from './pluginAgent'
import { type AgentInvokeOptions, runPluginAgentLoop } from './runPluginAgentLoop'

/** They last as long as the page. */
const agents = new Map<string, PluginAgent>()

const asText = (value: unknown): string => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''))

async function executeTool({ id, tools = [] }: PluginAgent, name: string, args: unknown): Promise<string> {
	const tool = tools.find((tool) => tool.name === name)
	if (!tool?.handler) throw new Error(`tool "${name}" not registered on agent "${id}"`)
	return asText(await tool.handler(args))
}

/** The agents of all plugins of this page. */
export const agentRegistry = {
	register: (agent: PluginAgent): void => void agents.set(agent.id, agent),
	list: (): PluginAgent[] => [...agents.values()],
	/** Answers the changes that the agent has planned; `canvas.applyOps` makes them. */
	async invoke(id: string, input: unknown, options?: AgentInvokeOptions): Promise<PlannedOp[]> {
		const agent = agents.get(id)
		if (!agent) throw new Error(`agent "${id}" not registered`)
		const host = {
			generateText: ipcClient.ai.generateText.invoke,
			async validateOps(ops: unknown[]) {
				// They are checked against the stored board.
				await saveCanvasNow()
				return await ipcClient.canvas.planOps.invoke({ ops })
			},
			executeTool: (name: string, args: unknown) => executeTool(agent, name, args),
		}
		const { ops } = await runPluginAgentLoop(agent, asText(input), host, options)
		return ops
	},
}
