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

/**
 * The secret by which clients of the canvas tools prove that they got the address from the app. Each run has another.
 */
export function getCanvasMcpToken(): string {
	token ??= randomBytes(32).toString('hex')
	return token
}

/** The address of the canvas tools for agents outside the app. It is the same in each run. */
export const canvasMcpSocketPath = (): string =>
	process.platform === 'win32' ? PIPE : socketPath(userDataDir, 'vellora-canvas')

/** The address of the canvas tools for a single session. */
export function canvasMcpRunSocketPath(id = newUuid().slice(0, 12)): string {
	return process.platform === 'win32' ? `${PIPE}-${id}` : join(tmpdir(), `vellora-canvas-${id}.sock`)
}

/** Matches the file names of the sockets of single sessions. */
export const CANVAS_MCP_RUN_SOCKET = /^vellora-canvas-[\da-f-]{12}\.sock$/

/** How an agent starts one of the app's MCP servers. */
export interface McpServerSpec {
	command: string
	args: string[]
	env: Record<string, string>
}

/** The app's own executable runs the server, so agents need no other program for it. */
const specOf = (group: McpGroup, env: Record<string, string>): McpServerSpec => ({
	command: process.execPath,
	args: [join(appDir, 'dist/mcp/main.js'), '--group', group],
	env: { VELLORA_RUN_AS_NODE: '1', ...env },
})

export const canvasMcpSpec = (address: string): McpServerSpec =>
	specOf('canvas', { [CANVAS_MCP_ENV.address]: address, [CANVAS_MCP_ENV.token]: getCanvasMcpToken() })

/** The folders with recipes. Those in the agent's workspace come first, then the app's, then the user's. */
export const skillDirsForWorkspace = (workspaceDir: string): string => {
	const folders = [workspaceDir, defaultAgentWorkspaceDir, homedir()].map((folder) => join(folder, '.claude/skills'))
	return [...new Set(folders)].join(delimiter)
}

/** The MCP servers for an agent that works in this folder. Without an address the canvas tools are missing. */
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
