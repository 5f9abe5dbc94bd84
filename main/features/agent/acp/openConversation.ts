import { Failure, reason } from '#shared'
import { type AcpPeer, RpcError } from './acpPeer'
import type { PromptCapabilities } from './promptBlocks'

export const ACP_REQUEST_TIMEOUT_MS = 30_000

/** The error code by which agents say that the user has to sign in. Their messages differ. */
const SIGN_IN_REQUIRED = -32000
export const isSignInRequired = (error: unknown): boolean =>
	error instanceof RpcError && Number(error.code) === SIGN_IN_REQUIRED

/**
 * An MCP server as the Agent Client Protocol describes it. `env` is always a list, and there is no `type`, because some
 * agents fail to start otherwise.
 */
export interface AcpMcpServer {
	name: string
	command: string
	args: string[]
	env: { name: string; value: string }[]
}

export interface ConversationOptions {
	/** The folder in which the agent works. The methods of `fileAccess.ts` only reach files in there. */
	cwd: string
	mcpServers: AcpMcpServer[]
	model?: string
	/** The agent's id of the earlier conversation that is to be resumed. */
	resumeHandle?: string
}

export interface Conversation {
	/** The id that the agent has given the conversation. */
	id: string
	/** The id for resuming the conversation later; `undefined` if the agent can't do that. */
	durableHandle?: string
	takes: PromptCapabilities
	/** The earlier conversation couldn't be resumed, so the agent doesn't remember it. */
	isForgotten: boolean
	/** The agent's answer to the request that opened the conversation. It may list the agent's models. */
	answer: unknown
}

interface Capabilities {
	loadSession?: boolean
	promptCapabilities?: PromptCapabilities
}

interface Opened {
	sessionId?: unknown
	openCodeSessionId?: unknown
}

/** Resumes the earlier conversation if the agent still has it, or else begins a new one. */
export async function openConversation(peer: AcpPeer, options: ConversationOptions): Promise<Conversation> {
	const ask = (method: string, params: object) => peer.request(method, params, ACP_REQUEST_TIMEOUT_MS)
	const clientCapabilities = { fs: { readTextFile: true, writeTextFile: true }, terminal: true }
	const hello = await ask('initialize', { protocolVersion: 1, clientCapabilities })
	const { loadSession, promptCapabilities = {} } =
		(hello as { agentCapabilities?: Capabilities } | null)?.agentCapabilities ?? {}

	const { cwd, mcpServers, model, resumeHandle } = options
	const load = () => ask('session/load', { sessionId: resumeHandle, cwd, mcpServers })
	const loaded =
		resumeHandle && (await load().then((answer) => ({ sessionId: resumeHandle, ...answer! }), rethrowIfSignInRequired))
	const opened: Opened = loaded || ((await ask('session/new', { cwd, mcpServers, ...(model && { model }) })) ?? {})

	const { sessionId, openCodeSessionId } = opened
	if (typeof sessionId !== 'string' || !sessionId) throw new Failure(reason('agentWithoutSession'))
	return {
		id: sessionId,
		durableHandle: typeof openCodeSessionId === 'string' ? openCodeSessionId : loadSession ? sessionId : undefined,
		takes: promptCapabilities,
		isForgotten: Boolean(resumeHandle && !loaded),
		answer: opened,
	}
}

/** Lets a new conversation begin if the earlier one can't be resumed, unless the user has to sign in first. */
function rethrowIfSignInRequired(error: unknown): undefined {
	if (isSignInRequired(error)) throw error
}
