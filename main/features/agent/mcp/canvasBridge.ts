import { outsideTools } from '../tools/outsideTools'
import { type CanvasMcpServer, removeLeftSockets, startCanvasMcpServer } from './canvasMcpServer'
import { canvasMcpSocketPath } from './mcpServerSpecs'
import { registerInClaudeCode } from './registerInClaudeCode'

let server: CanvasMcpServer | undefined

/** Serves the canvas tools to agents outside the app while the app runs, and makes them known to Claude Code. */
export async function openCanvasBridge(): Promise<void> {
	void removeLeftSockets()
	server = await startCanvasMcpServer(outsideTools(), canvasMcpSocketPath())
	const outcome = await registerInClaudeCode()
	if (outcome === 'registered' || outcome === 'refreshed')
		console.log(`[vellora] vellora-canvas MCP server ${outcome} in ~/.claude.json`)
}

export const closeCanvasBridge = async (): Promise<void> => server?.close()
