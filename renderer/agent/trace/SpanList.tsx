/*
 * Draws a long list of spans by placing each row absolutely at an offset worked out from its
 * index, inside a box as tall as the whole list, so that the scrollbar fits rows that aren't
 * drawn. The range in view decides which rows exist. At most one row is expanded, and the measured
 * height of its detail moves the rows below it and lengthens the box.
 */
import { useCallback, useRef, useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { useSight } from '../../ui'
import type { SpanRow } from './spanRows'
import { durationOf, formatDuration } from './spanTimes'
import { TraceSpanDetail } from './TraceSpanDetail'

/**
 * Offsets rely on this exact height: the button takes 31 px, and the border of its list item the
 * last one.
 */
const ROW_PX = 32
/**
 * Depth 0 is padded by 16 px, and depth 2 by 2 * 16 + 16 = 48 px.
 */
const INDENT_PX = 16

/** All spans of a trace. There can be thousands, so those far out of view aren't drawn, except for the expanded one. */
export function SpanList({ rows }: { rows: SpanRow[] }) {
	const { t } = useLocale()
	const scroller = useRef<HTMLDivElement>(null)
	const content = useRef<HTMLDivElement>(null)
	const { from, to } = useSight(scroller, content)
	const [expandedId, setExpandedId] = useState<string>()
	const [detailHeight, setDetailHeight] = useState(0)
	// Has to stay the same function between renders. Otherwise React would detach and attach it
	// each time, and the height would keep jumping to 0 and back.
	const followHeight = useCallback((detail: HTMLElement | null) => {
		if (!detail) return
		const measure = () => setDetailHeight(detail.offsetHeight)
		measure()
		const observer = new ResizeObserver(measure)
		observer.observe(detail)
		return () => {
			observer.disconnect()
			setDetailHeight(0)
		}
	}, [])

	// Looked up by id, so the same span stays expanded when rows are added before it. It is -1 if
	// none is expanded or the span is gone.
	const expanded = expandedId === undefined ? -1 : rows.findIndex(({ span }) => span.id === expandedId)
	// With row 5 expanded and a detail of 200 px, row 5 stays at 160 and row 6 moves from 192 to
	// 392.
	const topOf = (index: number) => index * ROW_PX + (expanded >= 0 && index > expanded ? detailHeight : 0)
	// The expanded row is kept even out of view, because removing it would reset the detail height
	// to 0 and shift all rows below.
	const isDrawn = (index: number) => index === expanded || (topOf(index) + ROW_PX > from && topOf(index) < to)
	return (
		<div ref={scroller} className="surface-card min-h-0 flex-1 overflow-y-auto rounded-lg">
			<div ref={content} className="relative" style={{ height: rows.length * ROW_PX + detailHeight }}>
				<ul aria-label={t('trace.title')}>
					{rows.map(
						({ span, depth }, index) =>
							isDrawn(index) && (
								<li
									key={span.id}
									aria-posinset={index + 1}
									aria-setsize={rows.length}
									className="absolute inset-x-0 border-border border-b"
									style={{ top: topOf(index) }}
								>
									<SpanButton
										span={span}
										depth={depth}
										isExpanded={index === expanded}
										onClick={() => setExpandedId(index === expanded ? undefined : span.id)}
									/>
									{index === expanded && (
										<div ref={followHeight}>
											<TraceSpanDetail span={span} />
										</div>
									)}
								</li>
							),
					)}
				</ul>
			</div>
		</div>
	)
}

interface SpanButtonProps extends SpanRow {
	isExpanded: boolean
	onClick(): void
}

function SpanButton({ span, depth, isExpanded, onClick }: SpanButtonProps) {
	const { t } = useLocale()
	const { name, status, endTime } = span
	const duration = durationOf(span)
	const isError = status === 'error'
	return (
		<button
			type="button"
			aria-expanded={isExpanded}
			onClick={onClick}
			className="flex w-full items-center gap-2 pr-4 text-left transition-colors hover:bg-accent/50 focus-visible:-outline-offset-2"
			style={{ height: ROW_PX - 1, paddingLeft: depth * INDENT_PX + INDENT_PX }}
		>
			<span
				role="img"
				aria-label={t(`trace.status.${status}`)}
				className={cn(
					'size-2 shrink-0 rounded-full bg-success forced-color-adjust-none',
					endTime === null && 'animate-pulse bg-info',
					isError && 'bg-destructive',
				)}
			/>
			<span className="min-w-0 flex-1 truncate font-mono text-xs">{name}</span>
			<span className={cn('text-muted-foreground text-xs tabular-nums', isError && 'text-destructive-ink')}>
				{duration === undefined ? '...' : formatDuration(duration)}
			</span>
		</button>
	)
}
