/*
 * Reads the trace id from the window's address, follows that trace through `useTrace`, and shows
 * its spans as totals above a list. The same spans feed the copy button, the totals and the rows,
 * so these agree after each poll. Without spans the window shows an empty state, and both buttons
 * are disabled.
 */
import { Check, Copy, ListTree, Trash2 } from 'lucide-react'
import { useMemo } from 'react'
import { useLocale } from '../../core/locale'
import { reportUiError } from '../../frame/reportUiError'
import { useCopy } from '../../frame/useCopy'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { Button, confirm, EmptyState, Figures } from '../../ui'
import { SpanList } from './SpanList'
import { toSpanRows } from './spanRows'
import { formatDuration, totalDuration } from './spanTimes'
import { useTrace } from './useTrace'

/** Shows the trace of an agent: its turns, and the calls and generations of each turn. */
export function TraceWindow() {
	const { t } = useLocale()
	const traceId = new URLSearchParams(location.search).get('traceId') ?? ''
	const { spans, reason, clear } = useTrace(traceId)
	const { isCopied, copy } = useCopy()
	// Sorts and nests the spans again only when `spans` is another array, not when just the copy
	// button changes.
	const rows = useMemo(() => toSpanRows(spans), [spans])
	// Also true before the first answer, since `useTrace` starts with an empty list. `reason` then
	// decides which empty text is shown.
	const isEmpty = spans.length === 0

	const askToClear = async () => {
		const title = t('trace.clear.confirm')
		if (!(await confirm({ title, confirmLabel: t('trace.clear.button'), danger: true }))) return
		// If clearing fails, the cached spans stay on screen and the error is reported. The catch
		// also keeps the promise from rejecting unhandled, as the click handler doesn't wait for
		// it.
		await clear().catch((error) => reportUiError(error, { context: 'trace.clear' }))
	}
	return (
		<ToolWindow
			title={t('trace.title')}
			actions={
				<>
					<Button
						disabled={isEmpty}
						data-tooltip={t('trace.copy.tooltip')}
						onClick={() => void copy(JSON.stringify(spans, null, 2))}
					>
						{isCopied ? <Check /> : <Copy />}
						{t('trace.copy.button')}
					</Button>
					<Button disabled={isEmpty} data-tooltip={t('trace.clear.tooltip')} onClick={() => void askToClear()}>
						<Trash2 />
						{t('trace.clear.button')}
					</Button>
				</>
			}
		>
			{isEmpty ? (
				<EmptyState
					className="h-full"
					icon={<ListTree />}
					title={t(reason ? 'trace.empty.notFound' : 'trace.empty.noData')}
					detail={reason && t('trace.empty.notFoundHint')}
				/>
			) : (
				<div className="flex h-full flex-col gap-3">
					<Totals spans={spans} />
					<SpanList rows={rows} />
				</div>
			)}
		</ToolWindow>
	)
}

/**
 * The total is the stretch of time that the ended spans cover, not the sum of their durations, so
 * nested spans aren't counted twice. It reads "..." until a span has ended.
 */
function Totals({ spans }: Pick<ReturnType<typeof useTrace>, 'spans'>) {
	const { t } = useLocale()
	const duration = totalDuration(spans)
	const errors = spans.filter(({ status }) => status === 'error').length
	return (
		<Figures
			className="grid-cols-4"
			figures={[
				[t('trace.stats.totalSpans'), spans.length],
				[t('trace.stats.active'), spans.filter(({ endTime }) => endTime === null).length],
				[t('trace.stats.errors'), errors, errors > 0],
				[t('trace.stats.totalDuration'), duration === undefined ? '...' : formatDuration(duration)],
			]}
		/>
	)
}
