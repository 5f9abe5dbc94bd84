import type { TraceSpan } from '#shared'

export interface SpanRow {
	span: TraceSpan
	/** How many spans this one is nested in. */
	depth: number
}

/** Lists the spans by their start, each followed by the spans that are nested in it. */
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
