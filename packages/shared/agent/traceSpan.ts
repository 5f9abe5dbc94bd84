/** One piece of what an agent does, and how long it took. Times are milliseconds since 1970. */
export interface TraceSpan {
	id: string
	/** One for each start of an agent. */
	traceId: string
	/** The piece that it belongs to; null for a turn. */
	parentId: string | null
	name: string
	attributes: Record<string, unknown>
	startTime: number
	/** Null until it has ended. */
	endTime: number | null
	status: 'unset' | 'ok' | 'error'
	events: TraceSpanEvent[]
}

interface TraceSpanEvent {
	name: string
	time: number
	attributes?: Record<string, unknown>
}

export interface TraceAnswer {
	/** The earliest first. */
	spans: TraceSpan[]
	/** Nothing is kept of the trace, if there ever was one. */
	reason?: 'not-found'
}
