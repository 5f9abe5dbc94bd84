import type { TraceAnswer } from '#shared'
import { mainQueryClient, queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'

const POLL_LIVE_MS = 1000
const POLL_ENDED_MS = 5000

const NOTHING: TraceAnswer = { spans: [] }

/** The spans of a trace, kept up to date. */
export function useTrace(traceId: string) {
	const query = queryOf(ipcClient.trace.query, { traceId })
	const { data = NOTHING } = useAnswer({
		...query,
		refetchInterval: ({ state }) =>
			state.data?.spans.every(({ endTime }) => endTime !== null) ? POLL_ENDED_MS : POLL_LIVE_MS,
	})
	return {
		...data,
		/** Forgets the traces of all agents. */
		async clear(): Promise<void> {
			await ipcClient.trace.clear.invoke()
			mainQueryClient.setQueryData(query.queryKey, NOTHING)
		},
	}
}
