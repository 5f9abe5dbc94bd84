import type { PlannedOp } from '../canvas-ops/planOps'

/** The state of a canvas's agent. `offline` means that no agent is running. */
export type AgentStatus = 'offline' | 'spawning' | 'ready' | 'thinking' | 'idle'

export interface PermissionOption {
	id: string
	label: string
	/** Such as `allow_once`, or empty. */
	kind: string
}

/** One check of a tool's result. */
export interface CheckRow {
	name: string
	expected: string
	actual: string
	pass: boolean
}

export interface TokenUsage {
	inputTokens?: number
	outputTokens?: number
	cachedReadTokens?: number
	totalTokens?: number
}

/** What is made for a plan, and what that costs as far as prices are known. */
export interface OrderSummary {
	/** How many results of each kind. */
	made: Partial<Record<'image' | 'video' | 'audio' | 'music' | 'text', number>>
	costUsd: number
	/** How many of the generations have no known price. */
	unpriced: number
}

/** An agent that the user runs outside the app. `name` is what the agent calls itself. */
export interface OutsideAgent {
	name: string
}

/** Changes to a canvas. `shouldAutoApplyPlan` decides whether the user has to agree to them first. */
export interface CanvasPlanEvent {
	type: 'canvas_plan'
	planId: string
	/** The canvas that `ops` change. */
	canvasId: string
	ops: PlannedOp[]
	summary: string
	/** The ids of the plan's jobs, including those that only begin once the plan is applied. */
	jobIds?: string[]
	/** The results and costs of the jobs that have begun already. */
	order?: OrderSummary
	/** The results and costs of the jobs that only begin once the plan is applied. */
	laterOrder?: OrderSummary
	/** The user hasn't been asked about `laterOrder` yet, so the plan is never applied automatically. */
	isUnasked?: true
	/** The app itself has made the plan, so it is applied without the user's consent. */
	system?: boolean
	/**
	 * Set if an agent outside the app has made the plan. The user may not be watching, so it is never applied
	 * automatically.
	 */
	outside?: OutsideAgent
}

/** An event of an agent's session. Pages get the events in the order in which they happen. */
export type AgentEvent =
	| { type: 'status'; status: Exclude<AgentStatus, 'offline'>; model?: string; models?: string[] }
	| { type: 'message_delta'; text: string }
	| { type: 'message'; role: string; text: string }
	| { type: 'thought'; text: string }
	| { type: 'tool_call'; id: string; title: string; status: 'pending' | 'done' | 'failed' }
	| { type: 'permission_request'; requestId: string; title: string; options: PermissionOption[]; order?: OrderSummary }
	| { type: 'permission_settled'; requestId: string; outcome: 'granted' | 'denied' | 'expired' }
	| { type: 'checks'; title: string; rows: CheckRow[]; exhausted?: boolean }
	| { type: 'system_notice'; text: string; tone: 'info' | 'warning' }
	| { type: 'error'; message: string }
	| { type: 'usage'; usage: TokenUsage }
	| { type: 'turn_end' }
	/** `failedStart` tells why an agent ended right after its start. Such an agent isn't started again automatically. */
	| { type: 'session_ended'; failedStart?: string }
	| { type: 'board_changed'; source: string; kind: string; affectedIds: string[] }
	| CanvasPlanEvent

export interface SessionEvent {
	sessionId: string
	event: AgentEvent
}
