import { keepPreviousData } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import type { CostQuote } from '#shared'
import { queryEntry, queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import type { CostRequest } from '../kinds/nodeKind'

const DELAY_MS = 400

/** What a generation would cost, once its request has rested for a moment. Nothing without a request. */
export function useCostEstimate(priced: CostRequest | undefined): CostQuote | undefined {
	const request = priced && JSON.stringify(priced)
	const [rested, setRested] = useState<string>()
	useEffect(() => {
		const timer = setTimeout(() => setRested(request), DELAY_MS)
		return () => clearTimeout(timer)
	}, [request])
	const { data } = useAnswer({
		...queryOf(ipcClient.jobs.estimateCost, JSON.parse(rested ?? '{}') as CostRequest),
		enabled: rested !== undefined,
		placeholderData: keepPreviousData,
	})
	return request ? data : undefined
}

const costOfAll = queryEntry('jobs.estimateCost.ofAll', async (requests: readonly CostRequest[]) => {
	const quotes = await Promise.all(requests.map((request) => ipcClient.jobs.estimateCost.invoke(request)))
	const costs = quotes.flatMap((quote) => (quote.priced ? quote.costUsd : []))
	if (costs.length === 0) return null
	return { usd: costs.reduce((sum, cost) => sum + cost, 0), isComplete: costs.length === requests.length }
})

/** What several generations cost together; nothing where no price is known. */
export const useCostOfAll = (requests: readonly CostRequest[]) =>
	useAnswer({ ...costOfAll.queryOptions(requests), placeholderData: keepPreviousData }).data ?? undefined
