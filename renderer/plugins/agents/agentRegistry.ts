import type { PlannedOp } from '#shared'
import { saveCanvasNow } from '../../canvas/workspace/documentLife'
import { ipcClient } from '../../core/ipcClient'
import type { PluginAgent } from './pluginAgent'
import { type AgentInvokeOptions, runPluginAgentLoop } from './runPluginAgentLoop'

/** Kept until the page is closed or reloaded. */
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
	/** Returns the changes that the agent has planned. `canvas.applyOps` carries them out. */
	async invoke(id: string, input: unknown, options?: AgentInvokeOptions): Promise<PlannedOp[]> {
		const agent = agents.get(id)
		if (!agent) throw new Error(`agent "${id}" not registered`)
		const host = {
			generateText: ipcClient.ai.generateText.invoke,
			async validateOps(ops: unknown[]) {
				// `planOps` checks against the stored board, so the latest changes are saved first.
				await saveCanvasNow()
				return await ipcClient.canvas.planOps.invoke({ ops })
			},
			executeTool: (name: string, args: unknown) => executeTool(agent, name, args),
		}
		const { ops } = await runPluginAgentLoop(agent, asText(input), host, options)
		return ops
	},
}
