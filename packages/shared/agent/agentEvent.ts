import type { PlannedOp } from '../canvas-ops/planOps'

/** How the agent of a canvas stands; `offline` is a canvas without a running one. */
export type AgentStatus = 'offline' | 'spawning' | 'ready' | 'thinking' | 'idle'

export interface PermissionOption {
	id: string
	label: string
	/** Such as `allow_once`, or empty. */
	kind: string
}

/** One thing that was checked in what a tool made. */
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
	/** How many of each. */
	made: Partial<Record<'image' | 'video' | 'audio' | 'music' | 'text', number>>
	costUsd: number
	/** How many of the generations have no known price. */
	unpriced: number
}

/** An agent that somebody runs without the app, by the name that it gives itself. */
export interface OutsideAgent {
	name: string
}

/** Changes of a canvas that wait until somebody agrees to them. */
export interface CanvasPlanEvent {
	type: 'canvas_plan'
	planId: string
	/** Whose board the ops are for. */
	canvasId: string
	ops: PlannedOp[]
	summary: string
	/** Generations that have begun for it, or will once somebody agrees. */
	jobIds?: string[]
	/** Of what has begun. */
	order?: OrderSummary
	/** Of what begins once somebody agrees. */
	laterOrder?: OrderSummary
	/** Nobody was asked about that yet: the plan always waits for consent. */
	isUnasked?: true
	/** The app made it itself: it needs nobody's consent. */
	system?: boolean
	/** Who made it, unless that was an agent of the app: nobody may be watching, so it always waits for consent. */
	outside?: OutsideAgent
}

/** What happens in a session, in the order in which pages hear it. */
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
	/** `failedStart` says why an agent ended by itself right after its start: it is not started again unasked. */
	| { type: 'session_ended'; failedStart?: string }
	| { type: 'board_changed'; source: string; kind: string; affectedIds: string[] }
	| CanvasPlanEvent

export interface SessionEvent {
	sessionId: string
	event: AgentEvent
}
