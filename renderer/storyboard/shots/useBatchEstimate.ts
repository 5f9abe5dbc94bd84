import { useEffect, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { ratioImageSize, type StoryboardRatio } from '../ratio'

export interface BatchEstimate {
	usd: number
	/** Every part of it has a price. */
	complete: boolean
	asOf: string
}

/** Films come as long as their model makes them by itself. */
const USUAL_SECONDS = 5

/** What the films cost, and the first frames that have to be made for them; nothing where no price is known. */
async function estimateBatch(films: number, pictures: number, ratio: StoryboardRatio) {
	const priceOf = ipcClient.jobs.estimateCost.invoke
	const film = { type: 'video_gen', mode: 'i2v', size: ratioImageSize(ratio), durationSec: USUAL_SECONDS } as const
	const [filmQuote, pictureQuote] = await Promise.all([
		priceOf(film),
		pictures > 0 ? priceOf({ type: 'image_gen' }) : undefined,
	])
	const lines = [
		{ quote: filmQuote, count: films },
		...(pictureQuote ? [{ quote: pictureQuote, count: pictures }] : []),
	]
	const priced = lines.flatMap(({ quote, count }) => (quote.priced ? [{ ...quote, count }] : []))
	if (!priced[0]) return undefined
	return {
		usd: priced.reduce((sum, { costUsd, count }) => sum + costUsd * count, 0),
		complete: priced.length === lines.length,
		asOf: priced[0].asOf,
	}
}

export function useBatchEstimate(films: number, pictures: number, ratio: StoryboardRatio): BatchEstimate | undefined {
	const [estimate, setEstimate] = useState<BatchEstimate>()
	useEffect(() => {
		let isOld = false
		const ask = async () => {
			const answer = films > 0 ? await estimateBatch(films, pictures, ratio).catch(() => undefined) : undefined
			if (!isOld) setEstimate(answer)
		}
		void ask()
		return () => {
			isOld = true
		}
	}, [films, pictures, ratio])
	return estimate
}
