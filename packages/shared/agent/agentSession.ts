import type { AgentStatus, CanvasPlanEvent } from './agentEvent'

/** The user's settings for agents. `defaultWorkspaceDir` can't be changed. */
export interface AgentSettings {
	defaultCliId?: string
	defaultModel?: string
	workspaceDir?: string
	/** On unless it is false. */
	autoRunChains?: boolean
	autoApprovePermissions?: boolean
	defaultWorkspaceDir: string
}

/** One conversation of a canvas, as it is kept. Times are milliseconds since 1970. */
export interface SessionEntry {
	id: string
	/** "external" for agents that were started outside the app. */
	cliId: string
	/** The tool's own id of the conversation, with which the tool can continue it. */
	durableHandle: string | null
	title: string
	createdAt: number
	lastUsedAt: number
}

export interface StartedSession {
	sessionId: string
	cliId: string
	cliName: string
	entryId: string
	/** The id of the trace that records what the agent does. Traces are lost when the app closes. */
	traceId: string
	models?: string[]
	model?: string
}

/** The state of the conversation that is open on a canvas. */
export interface ActiveSessionInfo {
	entry: SessionEntry
	/** Null while no agent runs for it. */
	sessionId: string | null
	cliId: string
	/** Empty while no agent runs for it. */
	cliName: string
	status: AgentStatus
	/** This field and the next two are set only while an agent is running. */
	traceId?: string
	models?: string[]
	model?: string
}

/** A plan that a page has taken from the main process to apply it. */
export type CanvasPlan = Omit<CanvasPlanEvent, 'type'>

/** The plans for a canvas that were neither applied nor rejected yet, oldest first. */
export interface WaitingForCanvas {
	plans: CanvasPlanEvent[]
}
