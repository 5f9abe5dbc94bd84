/** One step of an agent's work, such as a turn or a tool call. Times are milliseconds since 1970. */
export interface TraceSpan {
	id: string
	/** Each start of an agent begins a new trace. */
	traceId: string
	/** The span that this one is part of. `null` for a turn. */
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
	/** The trace is unknown, or was dropped to save memory. */
	reason?: 'not-found'
}
