import type { PlannedOp } from '../canvas-ops/planOps'
import type { CheckRow, OrderSummary, OutsideAgent, PermissionOption, TokenUsage } from './agentEvent'

/** A file that goes to the agent with a prompt. */
export interface PromptAttachment {
	name: string
	mimeType: string
	/** Its bytes in base64. */
	data: string
}

export type PlanState = 'pending' | 'auto' | 'applied' | 'rejected' | 'expired'

/** `open` items still receive text. */
export type ChatItem = { id: string } & (
	| {
			kind: 'message'
			role: string
			text: string
			open: boolean
			attachments?: Pick<PromptAttachment, 'name' | 'mimeType'>[]
	  }
	| { kind: 'thought'; text: string; open: boolean }
	| { kind: 'tool'; toolCallId: string; title: string; status: 'pending' | 'done' | 'failed' }
	| {
			kind: 'plan'
			planId: string
			summary: string
			ops: PlannedOp[]
			/** The ids of the plan's jobs, including those that only begin once the plan is applied. */
			jobIds?: string[]
			/** The results and costs of the jobs that have begun already. */
			order?: OrderSummary
			/** The results and costs of the jobs that only begin once the plan is applied. */
			laterOrder?: OrderSummary
			outside?: OutsideAgent
			state: PlanState
	  }
	| { kind: 'checks'; title: string; rows: CheckRow[]; exhausted?: true }
	| { kind: 'system'; text: string; tone: 'info' | 'warning' }
	| {
			kind: 'permission'
			requestId: string
			title: string
			options: PermissionOption[]
			/** What is ordered if the user gives the permission. */
			order?: OrderSummary
			state: 'pending' | 'granted' | 'denied' | 'expired'
	  }
	| { kind: 'error'; text: string }
	| { kind: 'warn'; text: string }
	| ({ kind: 'usage' } & TokenUsage)
)

export type ChatItemOf<Kind extends ChatItem['kind']> = Extract<ChatItem, { kind: Kind }>
