import type { TraceSpan } from '#shared'

export interface SpanRow {
	span: TraceSpan
	/** 0 for what belongs to nothing else in the list. */
	depth: number
}

/** Each span above those that belong to it, the earliest first. */
export function toSpanRows(spans: TraceSpan[]): SpanRow[] {
	const known = new Set(spans.map(({ id }) => id))
	const children = new Map<string | null, TraceSpan[]>()
	for (const span of [...spans].sort((a, b) => a.startTime - b.startTime)) {
		const parent = span.parentId && known.has(span.parentId) ? span.parentId : null
		const siblings = children.get(parent)
		if (siblings) siblings.push(span)
		else children.set(parent, [span])
	}
	const rowsBelow = (parent: string | null, depth: number): SpanRow[] =>
		(children.get(parent) ?? []).flatMap((span) => [{ span, depth }, ...rowsBelow(span.id, depth + 1)])
	return rowsBelow(null, 0)
}
