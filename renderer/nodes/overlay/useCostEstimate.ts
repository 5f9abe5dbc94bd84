import { keepPreviousData } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import type { CostQuote } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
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

/** Which model will make it, by what it is given: neither its price nor the words decide that. */
export function useServingModel(priced: CostRequest | undefined): string | undefined {
	const { type = 'image_gen', providerId, model, mode, refAssetUrls, imageAssetUrl, lastImageAssetUrl } = priced ?? {}
	const request = { type, providerId, model, mode, refAssetUrls, imageAssetUrl, lastImageAssetUrl }
	const { data } = useAnswer({ ...queryOf(ipcClient.jobs.estimateCost, request), enabled: priced !== undefined })
	return priced && data?.modelId
}
