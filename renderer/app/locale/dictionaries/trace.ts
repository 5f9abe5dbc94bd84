/**
 * Holds the Chinese and English texts of the trace window: its buttons, the totals and the two
 * empty states. "No data yet" and "not found" are kept apart because only the second needs the
 * hint that an old session's trace may be gone and a new session helps.
 */
export const trace = {
	'trace.title': ['调用链', 'Trace'],
	'trace.close': ['关闭', 'Close'],
	'trace.copy.button': ['复制全部', 'Copy all'],
	'trace.copy.tooltip': ['复制全部 JSON', 'Copy all JSON'],
	'trace.clear.button': ['清除', 'Clear'],
	'trace.clear.tooltip': ['清除全部调用链数据', 'Clear all trace data'],
	'trace.clear.confirm': ['清除全部调用链数据？', 'Clear all trace data?'],
	'trace.stats.totalSpans': ['Span 总数', 'Total spans'],
	'trace.stats.active': ['进行中', 'Active'],
	'trace.stats.errors': ['错误', 'Errors'],
	'trace.stats.totalDuration': ['总耗时', 'Total time'],
	'trace.empty.noData': ['还没有调用链数据', 'No trace data yet'],
	'trace.empty.notFound': ['这条调用链已被清理，或从未存在', 'This trace has been cleaned up or never existed'],
	'trace.empty.notFoundHint': [
		'通常是因为重新打开了一个已结束、已被回收的会话的窗口。新建一个会话后再打开调用链即可。',
		'Usually because you re-opened a window for an already-finished, garbage-collected session. Start a new session and open Trace again.',
	],
} as const
