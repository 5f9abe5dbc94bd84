import { type AgentEvent, newUuid, type OrderSummary, type PermissionOption, reasonText } from '#shared'
import { ownToolOf } from './ownTools'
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

/** The questions of an agent that the user hasn't answered yet. */
export class Permissions {
	readonly #open = new Map<string, OpenRequest>()

	constructor(
		readonly emit: (event: AgentEvent) => void,
		readonly toolCalls: ToolCalls,
		/** Chooses an option for the user (`undefined` refuses), or returns `ask` to leave the choice to the user. */
		readonly answerFor: (call: ToolCall, options: PermissionOption[]) => Promise<PermissionOption | undefined | 'ask'>,
	) {}

	get areWaiting(): boolean {
		return this.#open.size > 0
	}

	/**
	 * Shows the agent's question and waits for the answer of the user or of `answerFor`. Calls of the app's own tools are
	 * often allowed without a question.
	 */
	async ask(request: PermissionRequest): Promise<{ outcome: Outcome }> {
		const options = (request.options ?? []).map(optionOf)
		const call = this.toolCalls.take({ ...request.toolCall, status: undefined })
		const own = ownToolOf(call)
		const leave = own && !own.question && options.find(({ kind }) => kind === 'allow_once')
		if (leave) return { outcome: { outcome: 'selected', optionId: leave.id } }

		const title = (own?.question && reasonText(own.question)) || call.title || request.title || reasonText('agentAsks')
		const requestId = newUuid()
		const answer = this.#put({ requestId, title, options })
		void this.answerFor(call, options).then((option) => {
			if (option !== 'ask') this.settle(requestId, option?.id ?? null)
		})
		return answer
	}

	/** Asks the user whether this may be ordered. The signal withdraws the question. */
	async askToOrder(order: OrderSummary, title: string, signal: AbortSignal): Promise<boolean> {
		const requestId = newUuid()
		const withdraw = () => this.#close(requestId, null, 'expired')
		signal.addEventListener('abort', withdraw)
		const options = [{ id: 'order', label: reasonText('orderIt'), kind: 'allow_once' }]
		const { outcome } = await this.#put({ requestId, title, options, order })
		signal.removeEventListener('abort', withdraw)
		return outcome.outcome === 'selected'
	}

	#put(question: Omit<Extract<AgentEvent, { type: 'permission_request' }>, 'type'>): Promise<{ outcome: Outcome }> {
		return new Promise((answer) => {
			this.#open.set(question.requestId, { options: question.options, answer })
			this.emit({ type: 'permission_request', ...question })
		})
	}

	/** Answers a question; `null` refuses. Returns whether the answer was a consent. */
	settle(requestId: string, optionId: string | null): boolean {
		const options = this.#open.get(requestId)?.options ?? []
		const refuses = ({ id, kind }: PermissionOption) => id === optionId && kind.startsWith('reject')
		const isGranted = optionId !== null && !options.some(refuses)
		this.#close(requestId, optionId, isGranted ? 'granted' : 'denied')
		return isGranted
	}

	/** Withdraws all open questions. */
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
