import { keepPreviousData } from '@tanstack/react-query'
import { queryEntry, useAnswer } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import type { ModelRef } from '../nodes/models'

export interface BatchEstimate {
	/** `undefined` if no price is known. */
	usd?: number
	/** Whether the price of every part is known. If not, `usd` is the price of the parts with a known one. */
	complete: boolean
	/** The date of the prices. `undefined` if nothing is ordered. */
	asOf?: string
	/** The models that would make the films and the pictures. */
	makers: Partial<ModelRef>[]
}

type CostRequest = Parameters<typeof ipcClient.jobs.estimateCost.invoke>[0]

export interface PricedBatch {
	/** The length of each film. */
	seconds: readonly number[]
	/** The number of references for each picture that has to be made. */
	references: readonly number[]
	resolution?: string
}

const countsIn = (values: readonly number[]): [value: number, count: number][] =>
	[...new Set(values)].map((value) => [value, values.filter((other) => other === value).length])

/** The price of a batch, as far as prices are known. */
async function estimateBatch({ seconds, references, resolution }: PricedBatch): Promise<BatchEstimate> {
	const films = countsIn(seconds).map(([durationSec, count]) => {
		return { request: { type: 'video_gen', mode: 'i2v', resolution, durationSec } satisfies CostRequest, count }
	})
	const pictures = countsIn(references).map(([others, count]) => {
		const refAssetUrls = others > 0 ? new Array<string>(others).fill('any') : undefined
		return { request: { type: 'image_gen', resolution, refAssetUrls } satisfies CostRequest, count }
	})
	const lines = [...films, ...pictures]
	const quotes = await Promise.all(lines.map(({ request }) => ipcClient.jobs.estimateCost.invoke(request)))
	const priced = quotes.flatMap((quote, line) => (quote.priced ? [{ ...quote, count: lines[line]!.count }] : []))
	return {
		usd: priced[0] && priced.reduce((sum, { costUsd, count }) => sum + costUsd * count, 0),
		complete: priced.length === lines.length,
		asOf: priced[0]?.asOf,
		makers: quotes.flatMap(({ providerId, modelId }) => (providerId ? { providerId, modelId } : [])),
	}
}

const FREE: BatchEstimate = { usd: 0, complete: true, makers: [] }

const estimate = queryEntry('jobs.estimateCost.ofBatch', async (batch: PricedBatch) =>
	batch.seconds.length + batch.references.length > 0 ? await estimateBatch(batch) : FREE,
)

/** `undefined` until the price is read. */
export const useBatchEstimate = (batch: PricedBatch): BatchEstimate | undefined =>
	useAnswer({ ...estimate.queryOptions(batch), placeholderData: keepPreviousData }).data
