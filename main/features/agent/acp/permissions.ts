import { type AgentEvent, newUuid, type PermissionOption, reasonText } from '#shared'
import type { ToolCall, ToolCalls, ToolCallUpdate } from './toolCalls'

interface PermissionRequest {
	title?: string
	toolCall?: ToolCallUpdate
	options?: { optionId?: string; id?: string; name?: string; kind?: string }[]
}

type Outcome = { outcome: 'selected'; optionId: string } | { outcome: 'cancelled' }

interface OpenRequest {
	options: PermissionOption[]
	answer(response: { outcome: Outcome }): void
}

const optionOf = (option: NonNullable<PermissionRequest['options']>[number], index: number): PermissionOption => {
	const id = String(option.optionId ?? option.id ?? `opt-${index}`)
	return { id, label: String(option.name ?? id), kind: String(option.kind ?? '') }
}

/** The questions of an agent that nobody has answered yet. */
export class Permissions {
	readonly #open = new Map<string, OpenRequest>()

	constructor(
		readonly emit: (event: AgentEvent) => void,
		readonly toolCalls: ToolCalls,
		/** Answers in the person's place, or leaves it to them. */
		readonly answerFor: (call: ToolCall, options: PermissionOption[]) => Promise<PermissionOption | undefined | 'ask'>,
	) {}

	get areWaiting(): boolean {
		return this.#open.size > 0
	}

	/** Waits for the answer. */
	ask(request: PermissionRequest): Promise<{ outcome: Outcome }> {
		const requestId = newUuid()
		const options = (request.options ?? []).map(optionOf)
		const call = this.toolCalls.take({ ...request.toolCall, status: undefined })
		const title = call.title || request.title || reasonText('agentAsks')
		return new Promise((answer) => {
			this.#open.set(requestId, { options, answer })
			this.emit({ type: 'permission_request', requestId, title, options })
			void this.answerFor(call, options).then((option) => {
				if (option !== 'ask') this.settle(requestId, option?.id ?? null)
			})
		})
	}

	/** Null refuses. */
	settle(requestId: string, optionId: string | null): void {
		const isRefusal = this.#open
			.get(requestId)
			?.options.some(({ id, kind }) => id === optionId && kind.startsWith('reject'))
		this.#close(requestId, optionId, optionId === null || isRefusal ? 'denied' : 'granted')
	}

	/** Nobody will answer any more. */
	cancelAll(): void {
		for (const requestId of [...this.#open.keys()]) this.#close(requestId, null, 'expired')
	}

	#close(requestId: string, optionId: string | null, outcome: 'granted' | 'denied' | 'expired'): void {
		const request = this.#open.get(requestId)
		if (!request) return
		this.#open.delete(requestId)
		request.answer({ outcome: optionId === null ? { outcome: 'cancelled' } : { outcome: 'selected', optionId } })
		this.emit({ type: 'permission_settled', requestId, outcome })
	}
}
