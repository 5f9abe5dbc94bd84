import { useEffect, useState } from 'react'
import type { CostQuote } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import type { CostRequest } from '../kinds/nodeKind'

const DELAY_MS = 400

/** What a generation would cost, once its request has rested for a moment. Nothing without a request. */
export function useCostEstimate(priced: CostRequest | undefined) {
	const [quote, setQuote] = useState<CostQuote>()
	const request = priced && JSON.stringify(priced)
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
