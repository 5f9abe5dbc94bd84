import { useEffect, useState } from 'react'
import type { CostQuote, TASK_BY_JOB_TYPE } from '#shared'
import { ipcClient } from '../../app/ipcClient'

const DELAY_MS = 400

/** What a generation would cost, once its request has rested for a moment. Nothing without a request. */
export function useCostEstimate(type: keyof typeof TASK_BY_JOB_TYPE | undefined, payload: object | undefined) {
	const [quote, setQuote] = useState<CostQuote>()
	const request = type && payload && JSON.stringify({ ...payload, type })
	useEffect(() => {
		if (!request) {
			setQuote(undefined)
			return
		}
		let isOld = false
		const timer = setTimeout(async () => {
			const answer = await ipcClient.jobs.estimateCost.invoke(JSON.parse(request)).catch(() => undefined)
			if (!isOld) setQuote(answer)
		}, DELAY_MS)
		return () => {
			isOld = true
			clearTimeout(timer)
		}
	}, [request])
	return quote
}
