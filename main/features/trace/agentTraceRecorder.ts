import { type AgentEvent, errorText, type JobRecord, newUuid, reasonText, type TraceSpan } from '#shared'
import { jobEngine } from '../jobs/jobEngine'
import { filledText } from '../jobs/jobInput'
import { spanStore } from './spanStore'

type Attributes = TraceSpan['attributes']

/** Keeps what the agent of a session does: a span for each turn, and in it one for each call and each generation. */
export class AgentTraceRecorder {
	readonly traceId = newUuid()
	#turn?: TraceSpan
	/**
	 * The current turn, or the last one. A generation may begin after its turn has ended, because the user has to allow
	 * it first.
	 */
	#latestTurn?: TraceSpan
	/** The tool calls that are running, by the ids that the agent has given them. */
	readonly #calls = new Map<string, TraceSpan>()

	constructor(readonly session: { canvasId: string; sessionId: string }) {
		spanStore.open(this.traceId)
	}

	/** Takes each event of the session, in their order. Errors are only logged, so that they don't disturb the agent. */
	take(event: AgentEvent): void {
		try {
			this.#take(event)
		} catch (error) {
			console.warn('[trace] an event was left out:', errorText(error))
		}
	}

	#take(event: AgentEvent): void {
		switch (event.type) {
			case 'status':
				if (event.status === 'thinking' && !this.#turn) this.#startTurn(event.model)
				break
			case 'turn_end':
				this.#endTurn('ok')
				break
			case 'error':
				this.#endTurn('error', event.message)
				break
			case 'session_ended':
				this.#endTurn('error', 'session ended')
				break
			default:
				if (this.#turn) this.#note(event, this.#turn)
		}
	}

	#startTurn(model?: string): void {
		const { canvasId, sessionId } = this.session
		this.#latestTurn = this.#turn = spanStore.start({
			traceId: this.traceId,
			parentId: null,
			name: 'agent.turn',
			attributes: {
				'gen_ai.operation.name': 'chat',
				'trace.canvasId': canvasId,
				'trace.sessionId': sessionId,
				...(model && { 'gen_ai.request.model': model }),
			},
		})
	}

	#endTurn(status: 'ok' | 'error', error?: string): void {
		for (const call of this.#calls.values()) spanStore.end(call, 'error', 'turn ended before tool completed')
		this.#calls.clear()
		if (this.#turn) spanStore.end(this.#turn, status, error)
		this.#turn = undefined
	}

	/** Records an event that happens during a turn. */
	#note(event: AgentEvent, turn: TraceSpan): void {
		const { type, ...facts } = event
		switch (event.type) {
			// These texts come in many small pieces, so `spanStore` only learns their size with the turn's next change.
			case 'message_delta':
				append(turn.attributes, 'assistantText', event.text)
				break
			case 'thought':
				append(turn.attributes, 'thoughts', event.text)
				break
			case 'tool_call':
				this.#followCall(event, turn)
				break
			case 'usage':
				spanStore.addAttributes(turn, { usage: event.usage })
				break
			case 'message':
				spanStore.addEvent(turn, `message.${event.role}`, { text: event.text })
				break
			case 'canvas_plan': {
				const { planId, summary, ops, jobIds, system } = event
				spanStore.addEvent(turn, type, { planId, summary, opCount: ops.length, jobIds, system })
				break
			}
			case 'permission_request':
			case 'permission_settled':
			case 'system_notice':
			case 'board_changed':
				spanStore.addEvent(turn, type, facts)
				break
			default:
		}
	}

	#followCall({ id, title, status }: Extract<AgentEvent, { type: 'tool_call' }>, turn: TraceSpan): void {
		const call = this.#calls.get(id)
		if (status !== 'pending') {
			this.#calls.delete(id)
			if (call) spanStore.end(call, status === 'done' ? 'ok' : 'error')
		} else if (!call) {
			const attributes = { 'gen_ai.tool.name': title, 'gen_ai.tool.call.id': id }
			this.#calls.set(id, this.#startWithin(turn, `tool.${title}`, attributes))
		}
	}

	/**
	 * Call this when a generation for the agent has begun or waits for other jobs. Its span ends with the job, which may
	 * outlast the turn.
	 */
	noteJob({ jobId, type, nodeId }: { jobId: string; type: string; nodeId?: string }): void {
		const attributes = { 'job.type': type, ...(nodeId && { 'job.nodeId': nodeId }) }
		if (this.#latestTurn) this.#startWithin(this.#latestTurn, `job.${type}`, attributes, jobId)
	}

	#startWithin({ id: parentId }: TraceSpan, name: string, attributes: Attributes, id?: string): TraceSpan {
		return spanStore.start({ traceId: this.traceId, parentId, name, attributes, id })
	}
}

function append(attributes: Attributes, name: string, text: string): void {
	attributes[name] = ((attributes[name] as string | undefined) ?? '') + text
}

/** Ends the span of each generation with its job, and notes the result and the cost there. */
export const followJobsInTraces = (): void => void jobEngine.onSettled(endJobSpan)

/**
 * Ends the span of a generation that will never begin, because its plan was dropped or a job that it needed has failed.
 */
export const failJobInTraces = (id: string, error = reasonText('cancelled')): void =>
	endJobSpan({ id, status: 'failed', error })

function endJobSpan(job: Pick<JobRecord, 'id' | 'status'> & Partial<JobRecord>): void {
	const { id, status, providerId, modelId, costUsd, error, result } = job
	const span = spanStore.find(id)
	if (!span) return
	const assetUrl = filledText(result?.assetUrl)
	spanStore.addAttributes(span, { status, providerId, modelId, costUsd, error, assetUrl })
	spanStore.end(span, status === 'completed' ? 'ok' : 'error')
}
