import { recordOf } from '../vendors'

export interface MadeFilm {
	/** "720p" */
	resolution: string
	usage: { completion_tokens?: number } | null
}

const WIDE_SIDES: Record<string, [width: number, height: number] | undefined> = {
	'480P': [864, 496],
	'720P': [1280, 720],
	'1080P': [1920, 1080],
}

/**
 * Converts the billed tokens to dollars. The record only has the price of a second, for a film in 16:9, so that price
 * is divided by the tokens of such a second.
 */
export function filmCost(model: string, { resolution, usage }: Partial<MadeFilm>): number | undefined {
	const name = String(resolution).toUpperCase()
	const usd = recordOf('doubao').models.find(({ id }) => id === model)?.price?.usd
	const usdPerSecond = typeof usd === 'object' ? usd[name] : undefined
	const sides = WIDE_SIDES[name]
	if (!usdPerSecond || !sides || !usage?.completion_tokens) return undefined
	const tokensPerSecond = (sides[0] * sides[1] * 24) / 1024
	return (usage.completion_tokens / tokensPerSecond) * usdPerSecond
}
