import { randomBytes } from 'node:crypto'
import { homedir, tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { newUuid } from '#shared'
import { appDir } from '../../../core/appDir'
import { defaultAgentWorkspaceDir, userDataDir } from '../../../core/paths'
import { socketPath } from '../../../shell'
import type { AcpMcpServer } from '../acp/openConversation'
import { CANVAS_MCP_ENV, SKILLS_MCP_ENV } from './process/mcpEnv'
import type { McpGroup } from './process/mcpGroup'

const PIPE = '\\\\.\\pipe\\vellora-canvas'

let token: string | undefined

/** What clients of the canvas tools prove by that the app has told them the address. Each run has another. */
export function getCanvasMcpToken(): string {
	token ??= randomBytes(32).toString('hex')
	return token
}

/** Where agents from outside the app find the canvas tools, in each run. */
export const canvasMcpSocketPath = (): string =>
	process.platform === 'win32' ? PIPE : socketPath(userDataDir, 'vellora-canvas')

/** For one session alone. */
export function canvasMcpRunSocketPath(id = newUuid().slice(0, 12)): string {
	return process.platform === 'win32' ? `${PIPE}-${id}` : join(tmpdir(), `vellora-canvas-${id}.sock`)
}

/** What those sockets are called. */
export const CANVAS_MCP_RUN_SOCKET = /^vellora-canvas-[\da-f-]{12}\.sock$/

/** How an agent starts a server of ours. */
export interface McpServerSpec {
	command: string
	args: string[]
	env: Record<string, string>
}

/** Agents need nothing but the app: its own executable runs the server. */
const specOf = (group: McpGroup, env: Record<string, string>): McpServerSpec => ({
	command: process.execPath,
	args: [join(appDir, 'dist/mcp/main.js'), '--group', group],
	env: { VELLORA_RUN_AS_NODE: '1', ...env },
})

export const canvasMcpSpec = (address: string): McpServerSpec =>
	specOf('canvas', { [CANVAS_MCP_ENV.address]: address, [CANVAS_MCP_ENV.token]: getCanvasMcpToken() })

/** Recipes of the agent's own folder go before the app's, and those before the user's. */
export const skillDirsForWorkspace = (workspaceDir: string): string => {
	const folders = [workspaceDir, defaultAgentWorkspaceDir, homedir()].map((folder) => join(folder, '.claude/skills'))
	return [...new Set(folders)].join(delimiter)
}

/** What an agent that works in this folder is offered; without an address no canvas tools. */
export function mcpServersFor(workspaceDir: string, canvasAddress?: string): AcpMcpServer[] {
	const skills = specOf('skills', { [SKILLS_MCP_ENV.dirs]: skillDirsForWorkspace(workspaceDir) })
	return [
		toAcpMcpServer('vellora-skills', skills),
		...(canvasAddress ? [toAcpMcpServer(CANVAS_MCP_NAME, canvasMcpSpec(canvasAddress))] : []),
	]
}

export const CANVAS_MCP_NAME = 'vellora-canvas'

const toAcpMcpServer = (name: string, { env, ...started }: McpServerSpec): AcpMcpServer => ({
	name,
	...started,
	env: Object.entries(env).map(([name, value]) => ({ name, value })),
})
