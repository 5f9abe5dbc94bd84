import type { AgentStatus, CanvasPlanEvent } from './agentEvent'

/** Every member may be missing; `defaultWorkspaceDir` is only ever read. */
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
	/** By this the tool finds the conversation again. */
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
	/** What it does is kept under this, for as long as the app runs. */
	traceId: string
	models?: string[]
	model?: string
}

/** How the conversation stands that is open on a canvas. */
export interface ActiveSessionInfo {
	entry: SessionEntry
	/** Null while no agent runs for it. */
	sessionId: string | null
	cliId: string
	/** Empty while no agent runs for it. */
	cliName: string
	status: AgentStatus
	/** Only of a running agent. */
	traceId?: string
	models?: string[]
	model?: string
}

/** What was agreed to, for the page to apply. */
export type CanvasPlan = Omit<CanvasPlanEvent, 'type'>

/** What came for a canvas while no page showed it, oldest first. */
export interface WaitingForCanvas {
	plans: CanvasPlanEvent[]
}
