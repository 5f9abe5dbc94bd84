import type { TraceSpan } from '#shared'

/** "1.2s", or "999ms". */
export const formatDuration = (ms: number, decimals = 1): string =>
	ms < 1000 ? `${ms}ms` : `${(ms / 1000).toFixed(decimals)}s`

/** `undefined` while the span runs. */
export const durationOf = ({ startTime, endTime }: TraceSpan): number | undefined =>
	endTime === null ? undefined : endTime - startTime

export const formatSpanTime = (time: number): string =>
	new Date(time).toLocaleTimeString('en-US', {
		hourCycle: 'h23',
		hour: '2-digit',
		minute: '2-digit',
		second: '2-digit',
	})

/** The time from the first start to the last end of all ended spans. `undefined` if none has ended. */
export function totalDuration(spans: TraceSpan[]): number | undefined {
	let [start, end] = [Infinity, -Infinity]
	for (const { startTime, endTime } of spans) {
		if (endTime === null) continue
		start = Math.min(start, startTime)
		end = Math.max(end, endTime)
	}
	return start === Infinity ? undefined : end - start
}
