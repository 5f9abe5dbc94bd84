import { Failure, reason } from '#shared'
import { type AcpPeer, RpcError } from './acpPeer'
import type { PromptCapabilities } from './promptBlocks'

export const ACP_REQUEST_TIMEOUT_MS = 30_000

/** Agents say so in different words, but with this code. */
const SIGN_IN_REQUIRED = -32000
export const isSignInRequired = (error: unknown): boolean =>
	error instanceof RpcError && Number(error.code) === SIGN_IN_REQUIRED

/** As the protocol has it. `env` is always a list, and there is no `type`: some agents don't start with it. */
export interface AcpMcpServer {
	name: string
	command: string
	args: string[]
	env: { name: string; value: string }[]
}

export interface ConversationOptions {
	/** Where the agent works, and all that it may touch through the app. */
	cwd: string
	mcpServers: AcpMcpServer[]
	model?: string
	/** What the agent knows an earlier conversation by. */
	resumeHandle?: string
}

export interface Conversation {
	/** The agent's name for it. */
	id: string
	/** By this the agent finds it again after its end; nothing when it can't. */
	durableHandle?: string
	takes: PromptCapabilities
	/** There was an earlier one, but the agent has lost it. */
	isForgotten: boolean
	/** Tells of the agent's models. */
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

/** Goes on with the earlier conversation where the agent still has it, else begins one. */
export async function openConversation(peer: AcpPeer, options: ConversationOptions): Promise<Conversation> {
	const ask = (method: string, params: object) => peer.request(method, params, ACP_REQUEST_TIMEOUT_MS)
	const clientCapabilities = { fs: { readTextFile: true, writeTextFile: true }, terminal: true }
	const hello = await ask('initialize', { protocolVersion: 1, clientCapabilities })
	const { loadSession, promptCapabilities = {} } =
		(hello as { agentCapabilities?: Capabilities } | null)?.agentCapabilities ?? {}

	const { cwd, mcpServers, model, resumeHandle } = options
	const load = () => ask('session/load', { sessionId: resumeHandle, cwd, mcpServers })
	const loaded = resumeHandle && (await load().then((answer) => ({ sessionId: resumeHandle, ...answer! }), giveUp))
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

/** Whatever keeps the agent from remembering, it can still be talked with once it is signed in. */
function giveUp(error: unknown): undefined {
	if (isSignInRequired(error)) throw error
}
