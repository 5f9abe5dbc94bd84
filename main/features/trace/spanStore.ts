import { newUuid, type TraceAnswer, type TraceSpan } from '#shared'

export const TRACE_MAX_SPANS = 5000
/** The size of all spans together, in characters of JSON. */
export const TRACE_MAX_SIZE = 32 << 20

type Attributes = TraceSpan['attributes']

interface NewSpan extends Pick<TraceSpan, 'traceId' | 'parentId' | 'name' | 'attributes'> {
	id?: string
}

/**
 * What agents have done since the app was started. This class limits the number and size of the spans, so tell it about
 * each change. If there are too many, the traces that were changed longest ago are deleted, except those in which
 * something still runs.
 */
export class SpanStore {
	readonly #spans = new Map<string, { span: TraceSpan; size: number }>()
	/** The span ids of each trace. The trace that was changed last comes last. */
	readonly #traces = new Map<string, Set<string>>()
	#size = 0

	/** Adds an empty trace, so that a query finds it before anything has happened in it. */
	open(traceId: string): void {
		this.#traces.set(traceId, new Set())
	}

	start({ id = newUuid(), attributes, ...span }: NewSpan): TraceSpan {
		const open = { startTime: Date.now(), endTime: null, status: 'unset' } as const
		return this.#write({ id, ...span, ...open, attributes: { ...attributes }, events: [] })
	}

	/** Ends a span. `error` is the message of the failure. */
	end(span: TraceSpan, status: 'ok' | 'error' = 'ok', error?: string): void {
		span.endTime = Date.now()
		span.status = status
		if (error !== undefined) span.attributes.error = error
		this.#write(span)
	}

	addEvent(span: TraceSpan, name: string, attributes: Attributes): void {
		span.events.push({ name, time: Date.now(), attributes })
		this.#write(span)
	}

	addAttributes(span: TraceSpan, attributes: Attributes): void {
		Object.assign(span.attributes, attributes)
		this.#write(span)
	}

	find(spanId: string): TraceSpan | undefined {
		return this.#spans.get(spanId)?.span
	}

	spansOf(traceId: string): TraceAnswer {
		const ids = this.#traces.get(traceId)
		if (!ids) return { spans: [], reason: 'not-found' }
		const spans = [...ids].map((id) => this.#spans.get(id)!.span)
		return { spans: spans.sort((a, b) => a.startTime - b.startTime) }
	}

	clear(): void {
		this.#spans.clear()
		this.#traces.clear()
		this.#size = 0
	}

	#write(span: TraceSpan): TraceSpan {
		const { id, traceId } = span
		const size = sizeOf(span)
		this.#size += size - (this.#spans.get(id)?.size ?? 0)
		this.#spans.set(id, { span, size })
		const ids = this.#traces.get(traceId) ?? new Set()
		this.#traces.delete(traceId)
		this.#traces.set(traceId, ids.add(id))
		this.#makeRoom()
		return span
	}

	#makeRoom(): void {
		while (this.#spans.size > TRACE_MAX_SPANS || this.#size > TRACE_MAX_SIZE) {
			const ended = [...this.#traces.keys()].find((traceId) => this.#hasEnded(traceId))
			if (ended === undefined) return
			for (const id of this.#traces.get(ended)!) {
				this.#size -= this.#spans.get(id)!.size
				this.#spans.delete(id)
			}
			this.#traces.delete(ended)
		}
	}

	#hasEnded(traceId: string): boolean {
		for (const id of this.#traces.get(traceId)!) if (this.#spans.get(id)!.span.endTime === null) return false
		return true
	}
}

export const spanStore = new SpanStore()

function sizeOf(span: TraceSpan): number {
	try {
		return JSON.stringify(span).length
	} catch {
		return 0
	}
}
