import { keepPreviousData } from '@tanstack/react-query'
import { queryEntry, useAnswer } from '../core/answers'
import { ipcClient } from '../core/ipcClient'

export interface BatchEstimate {
	usd: number
	/** Every part of it has a price. */
	complete: boolean
	/** Nothing where nothing is ordered. */
	asOf?: string
}

type CostRequest = Parameters<typeof ipcClient.jobs.estimateCost.invoke>[0]

export interface PricedBatch {
	/** The length of each film. */
	seconds: readonly number[]
	/** First frames that have to be made for them. */
	pictures: number
	/** How many of those are made after others. */
	redrawn: number
	resolution?: string
}

/** What all of it costs; nothing where no price is known. */
async function estimateBatch({
	seconds,
	pictures,
	redrawn,
	resolution,
}: PricedBatch): Promise<BatchEstimate | undefined> {
	const lines: { request: CostRequest; count: number }[] = [...new Set(seconds)].map((durationSec) => ({
		request: { type: 'video_gen', mode: 'i2v', resolution, durationSec },
		count: seconds.filter((length) => length === durationSec).length,
	}))
	const picture = { type: 'image_gen', resolution } as const
	if (pictures > redrawn) lines.push({ request: picture, count: pictures - redrawn })
	if (redrawn > 0) lines.push({ request: { ...picture, refAssetUrls: ['any'] }, count: redrawn })
	const quotes = await Promise.all(lines.map(({ request }) => ipcClient.jobs.estimateCost.invoke(request)))
	const priced = quotes.flatMap((quote, line) => (quote.priced ? [{ ...quote, count: lines[line]!.count }] : []))
	if (!priced[0]) return undefined
	return {
		usd: priced.reduce((sum, { costUsd, count }) => sum + costUsd * count, 0),
		complete: priced.length === lines.length,
		asOf: priced[0].asOf,
	}
}

const FREE: BatchEstimate = { usd: 0, complete: true }

const estimate = queryEntry('jobs.estimateCost.ofBatch', async (batch: PricedBatch) =>
	batch.seconds.length + batch.pictures > 0 ? ((await estimateBatch(batch)) ?? null) : FREE,
)

export const useBatchEstimate = (batch: PricedBatch): BatchEstimate | undefined =>
	useAnswer({ ...estimate.queryOptions(batch), placeholderData: keepPreviousData }).data ?? undefined
