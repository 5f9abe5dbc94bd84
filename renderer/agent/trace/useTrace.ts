import { useCallback, useEffect, useState } from 'react'
import type { TraceAnswer } from '#shared'
import { ipcClient } from '../../core/ipcClient'

const POLL_LIVE_MS = 1000
const POLL_ENDED_MS = 5000

/** What an agent does, as it goes on. */
export function useTrace(traceId: string) {
	const [trace, setTrace] = useState<TraceAnswer>({ spans: [] })

	useEffect(() => {
		let isOver = false
		let timer: ReturnType<typeof setTimeout>
		const poll = async () => {
			const answer = await ipcClient.trace.query.invoke({ traceId }).catch(() => undefined)
			if (isOver) return
			if (answer) setTrace(answer)
			const hasEnded = answer?.spans.every(({ endTime }) => endTime !== null)
			timer = setTimeout(poll, hasEnded ? POLL_ENDED_MS : POLL_LIVE_MS)
		}
		void poll()
		return () => {
			isOver = true
			clearTimeout(timer)
		}
	}, [traceId])

	/** Forgets the traces of all agents. */
	const clear = useCallback(async () => {
		await ipcClient.trace.clear.invoke()
		setTrace({ spans: [] })
	}, [])
	return { ...trace, clear }
}
