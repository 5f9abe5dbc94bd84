import { keepPreviousData } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import type { CostQuote } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import type { CostRequest } from '../kinds/nodeKind'

const DELAY_MS = 400

/**
 * What a generation would cost. The price is read when the request has not changed for a moment. `undefined` without a
 * request.
 */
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

/**
 * The model that will really be used. It replaces a chosen one that takes no references, for example. The query
 * contains only what decides this, so that typing a prompt doesn't repeat it.
 */
export function useServingModel(priced: CostRequest | undefined): string | undefined {
	const { type = 'image_gen', providerId, model, mode, refAssetUrls, imageAssetUrl, lastImageAssetUrl } = priced ?? {}
	const request = { type, providerId, model, mode, refAssetUrls, imageAssetUrl, lastImageAssetUrl }
	const { data } = useAnswer({ ...queryOf(ipcClient.jobs.estimateCost, request), enabled: priced !== undefined })
	return priced && data?.modelId
}
