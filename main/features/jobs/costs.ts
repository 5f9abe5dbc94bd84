import { type CostQuote, type PriceUnit, pixelSizeOf } from '#shared'
import type { JobInput } from './jobInput'
import { roundUsd } from './jobStats'

interface PriceRow {
	perUnit: PriceUnit
	usd: number
	/** The month the price was taken. */
	asOf: string
	/** For prices that are more than units times dollars. */
	compute?(input: JobInput): number | undefined
}

const PRICES_AS_OF = '2026-10'
const price = (perUnit: PriceUnit, usd: number, compute?: PriceRow['compute']): PriceRow => ({
	perUnit,
	usd,
	asOf: PRICES_AS_OF,
	compute,
})

/** Dollars a second. */
const SIZED_VIDEO_RATES = new Map([
	['720P', 0.025],
	['1080P', 0.04],
	['1K', 0.04],
	['2K', 0.055],
])
const SMALLEST_SIZE_RATE = 0.025
const FREE_REFERENCES = 5
const USD_PER_FURTHER_REFERENCE = 0.005

/** By the model's name in small letters: vendors write the same one in several ways. */
const PRICES: [modelId: string, row: PriceRow][] = [
	['gpt-image-1', price('image', 0.011)],
	['dall-e-3', price('image', 0.04)],
	['dall-e-2', price('image', 0.02)],
	['tts-1', price('1kChars', 0.015)],
	['tts-1-hd', price('1kChars', 0.03)],
	['gemini-2.5-flash-image', price('image', 0.0336)],
	['imagen-3.0-generate-002', price('image', 0.03)],
	['doubao-seedream-3-0-t2i-250415', price('image', 0.025)],
	['minimax-Hailuo-02', price('second', 0.05)],
	['minimax-Hailuo-2.0-768p', price('second', 0.04)],
	['agnes-image-2.0-flash', price('image', 0)],
	['agnes-image-2.1-flash', price('image', 0)],
	['agnes-image-2.5-flash', price('image', 0)],
	['agnes-video-2.5-flash', price('second', 0)],
	['agnes-video-2.5', price('second', SMALLEST_SIZE_RATE, computeSizedVideoCost)],
	['suno-v3.5', price('secondAudio', 0.01)],
]
const PRICE_TABLE = new Map(PRICES.map(([modelId, row]) => [modelId.toLowerCase(), row]))
const priceOf = (modelId = ''): PriceRow | undefined => PRICE_TABLE.get(modelId.toLowerCase())

const CHARS_SPOKEN_A_SECOND = 15

/** How many units a job of this type is billed for; nothing when it isn't billed in them or doesn't say. */
const UNIT_COUNTERS: Record<PriceUnit, (input: JobInput, jobType: string) => number | undefined> = {
	image: ({ count = 1 }, jobType) => {
		const images = Number(count)
		return jobType === 'image_gen' && Number.isInteger(images) && images > 0 ? images : undefined
	},
	second: ({ durationSec = 5 }, jobType) => (jobType === 'video_gen' ? positive(durationSec) : undefined),
	secondAudio: (input, jobType) => {
		if (jobType !== 'audio_gen' && jobType !== 'music_gen') return undefined
		const length = promptLength(input)
		return positive(input.durationSec) ?? (length && Math.max(1, Math.round(length / CHARS_SPOKEN_A_SECOND)))
	},
	'1kChars': (input) => startedParts(promptLength(input), 1000),
	'1kTokens': (input) => startedParts(promptLength(input), 4000),
}

function positive(value: unknown): number | undefined {
	const number = Number(value)
	return Number.isFinite(number) && number > 0 ? number : undefined
}

const promptLength = ({ prompt }: JobInput) => (typeof prompt === 'string' && prompt.length) || undefined
const startedParts = (length: number | undefined, size: number) => length && Math.ceil(length / size)

/** "1080x1920" is billed as "1080P". */
function nameOfSize(size: string): string {
	const lines = pixelSizeOf(size)?.lines
	return lines === undefined ? size : `${lines}P`
}

function computeSizedVideoCost({ durationSec, size, ...input }: JobInput): number | undefined {
	const seconds = positive(durationSec)
	if (!seconds) return undefined
	const rate = SIZED_VIDEO_RATES.get(nameOfSize(String(size))) ?? SMALLEST_SIZE_RATE
	const images = Array.isArray(input.refAssetUrls) ? input.refAssetUrls : []
	const references = [...images, input.imageAssetUrl, input.lastImageAssetUrl].filter(Boolean).length
	return seconds * rate + Math.max(0, references - FREE_REFERENCES) * USD_PER_FURTHER_REFERENCE
}

/** In dollars, from list prices; nothing for a model without one. */
export function estimateJobCost(modelId: string | undefined, jobType: string, input: JobInput): number | undefined {
	const row = priceOf(modelId)
	if (!row) return undefined
	const units = UNIT_COUNTERS[row.perUnit](input, jobType)
	const usd = row.compute ? row.compute(input) : units && units * row.usd
	return usd === undefined ? undefined : roundUsd(usd)
}

export function quoteJobCost(jobType: string, input: JobInput): CostQuote {
	const modelId = input.model
	if (typeof modelId !== 'string' || modelId === '') return { priced: false, reason: 'missing-model' }
	const row = priceOf(modelId)
	if (!row) return { priced: false, modelId, reason: 'unknown-model' }
	const costUsd = estimateJobCost(modelId, jobType, input)
	if (costUsd === undefined) return { priced: false, modelId, reason: 'unknown-units' }
	return { priced: true, modelId, costUsd, unit: row.perUnit, asOf: row.asOf }
}
